#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <map>

namespace engine {
class Touch;
}

class PictureZoom;

/// Takes the touches that no button of the video page wants: a double tap and two fingers enlarge the picture, one
/// finger moves it, and a tap is reported. Main thread only.
class TouchLayout : public engine::ui::Layout {
public:
    /// As large as the stage it is put on.
    static TouchLayout* create(const engine::Size& size, PictureZoom& zoom, std::function<void()> onTap);

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

private:
    void registerEvent();
    void beginTouch(const engine::Touch& touch);
    void moveTouch(const engine::Touch& touch);
    /// Between the two fingers.
    float pinchLength() const;

    PictureZoom* m_zoom = nullptr;
    std::function<void()> m_onTap;
    std::map<int, engine::Vec2> m_fingers; // by slot; in the stage's points, like the next
    engine::Vec2 m_start;
    float m_sinceTouch = 1; // seconds since a finger touched first; stops at 1
};
