#pragma once

#include "app/ui/widgets/SlidingBars.h"
#include "engine/core/RefPtr.h"

#include <functional>
#include <string>

namespace engine {
class Node;
class Ref;
} // namespace engine

namespace engine::ui {
class Button;
class Layout;
class Text;
} // namespace engine::ui

class SelectItem;

/// The buttons of the video page. Upright, they stand over and under the picture; in full screen they lie on it, and
/// slide away while nobody uses them. Main thread only.
class VideoControls {
public:
    using Action = std::function<void(engine::Ref*)>;
    struct Actions {
        Action goBack;
        Action openSettings;
        Action openEvents;
        Action toggleSound;
        Action toggleCamera; // null for a camera that can't be switched off
        Action showFullScreen;
        Action toggleRecording;
    };

    /// The page is as wide as the screen is high, and turned clockwise. The talk button stands in the full screen only.
    VideoControls(engine::Node& page, const std::string& cameraName, engine::ui::Button& talkButton,
                  const Actions& actions);
    ~VideoControls();

    void showUpright();
    void showFullScreen();

    /// Upright, its lower one; there is room for more controls on it, beside those at the ends.
    engine::ui::Layout& getBottomPanel() { return *m_bottomPanel; }
    /// Those of the full screen. There is room on the lower one too.
    SlidingBars& getBars() { return m_bars; }

    engine::ui::Button& getBackButton() { return *m_backButton; }

    void setTime(const std::string& time);
    void setSoundOn(bool on);
    void setCameraOn(bool on);
    void setRecording(bool recording);

private:
    void createPanels(const std::string& cameraName, const Action& showFullScreen);

    engine::Node& m_page;
    SlidingBars m_bars;

    // Children of the page
    engine::ui::Layout* m_topPanel = nullptr;
    engine::ui::Layout* m_bottomPanel = nullptr;
    engine::ui::Layout* m_timeBand = nullptr;

    // They move between panels and bars
    engine::RefPtr<engine::ui::Button> m_backButton;
    engine::RefPtr<engine::ui::Button> m_settingButton;
    engine::RefPtr<engine::ui::Button> m_eventsButton;
    engine::RefPtr<engine::ui::Text> m_timeLabel;
    engine::RefPtr<SelectItem> m_soundButton;
    engine::RefPtr<engine::ui::Button> m_recordButton;
    engine::RefPtr<engine::ui::Button> m_talkButton;
    engine::RefPtr<SelectItem> m_cameraSwitch; // null without its action
};
