#pragma once

#include "app/ui/widgets/SlidingBars.h"
#include "engine/core/Geometry.h"

#include <functional>

namespace engine {
class Node;
}

namespace engine::ui {
class Button;
class ImageView;
class Text;
} // namespace engine::ui

class CurrentTimeText;
class SelectItem;

/// The two bars over this device's own camera picture. They lie along the edges that are above and below for the user,
/// and slide out when nobody uses them. Main thread only.
class CameraControls {
public:
    struct Actions {
        std::function<void()> toggleTorch;
        std::function<void()> switchCamera;
        std::function<void()> toggleLive;
        std::function<void()> openSettings;
        std::function<void()> openHub;
    };
    enum class Notice { IDLE, MOTION, SOUND, RECORDING, STOPPED };

    /// The page must outlive this.
    CameraControls(engine::Node& page, const Actions& actions);

    /// The page lies on its side: `isUpright` tells whether the user sees it so, or holds the device upright.
    void layOut(bool isUpright);

    SlidingBars& getBars() { return m_bars; }

    void setTorch(bool isThere, bool isOn);
    void setBackCamera(bool isBack);
    void setLive(bool isLive);
    void show(Notice notice);

private:
    engine::ui::Button* createButton(const char* image, const std::function<void()>& action);
    SelectItem* createToggle(const engine::Size& size, const char* image, const char* selectedImage,
                             const std::function<void()>& action);
    void placeNotice();

    engine::Node& m_page;
    SlidingBars m_bars;

    // The bars' children
    SelectItem* m_torch;
    SelectItem* m_camera;
    engine::ui::ImageView* m_recordingMark;
    engine::ui::Text* m_notice;
    SelectItem* m_liveSwitch;
    CurrentTimeText* m_clock;
    engine::ui::Button* m_settings;
    engine::ui::Button* m_hub;
};
