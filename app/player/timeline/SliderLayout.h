#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>
#include <vector>

namespace engine::ui {
class ImageView;
}

class CustomText;

/// Chooses a second of the recordings under the picture: a ball on a track, with the track's first and last moment at
/// its ends, and a mark for each event. A tap on the track moves the ball there. Main thread only.
class SliderLayout : public engine::ui::Layout {
public:
    using Callback = std::function<void(SliderLayout*)>;

    static SliderLayout* create(const engine::Size& size, const std::string& trackImage,
                                const std::string& progressImage);

    void setMaxValue(int maximum);
    int getMaxValue() const { return m_maximum; }
    /// Cut to the range from 0 to the maximum.
    void setValue(int value);
    int getValue() const { return m_value; }
    /// The values at which something has happened.
    void setEventMarkers(const std::vector<int>& values);

    /// With the day over the time. In seconds or milliseconds since 1970.
    void setLeftTime(long long epoch);
    void setRightTime(long long epoch);

    /// Runs with each new place of the ball under the finger.
    void setDragCallback(const Callback& callback) { m_dragCallback = callback; }
    /// Runs when the finger lifts.
    void setReleaseCallback(const Callback& callback) { m_releaseCallback = callback; }

    void resize(const engine::Size& size);

    bool hitTest(const engine::Vec2& point, const engine::Camera* camera, engine::Vec3* hitPoint) const override;
    void onTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void onTouchCancelled(engine::Touch* touch, engine::Event* event) override;

private:
    bool init(const engine::Size& size, const std::string& trackImage, const std::string& progressImage);
    using Layout::init;
    void follow(const engine::Touch& touch);
    /// On the track.
    float toX(int value) const;
    void placeMarkers();

    // Children
    engine::ui::ImageView* m_track = nullptr;
    engine::ui::ImageView* m_progress = nullptr;
    engine::ui::ImageView* m_ball = nullptr;
    CustomText* m_leftLabel = nullptr;
    CustomText* m_rightLabel = nullptr;

    float m_labelWidth = 0;
    int m_maximum = 100;
    int m_value = 0;
    std::vector<int> m_markers;
    bool m_isDragged = false;
    Callback m_dragCallback;
    Callback m_releaseCallback;
};
