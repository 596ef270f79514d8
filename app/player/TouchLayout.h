#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <map>
#include <optional>

namespace engine {
class EventScroll;
class Touch;
} // namespace engine

class PictureZoom;

/// Takes the touches that no button of the video page wants: a double tap, two fingers and the wheel enlarge the
/// picture, one finger moves it when it is enlarged, and taps and swipes are reported. Main thread only.
class TouchLayout : public engine::ui::Layout {
public:
    /// As cameras that can move are told.
    enum class Direction { DOWN = 1, UP = 2, LEFT = 3, RIGHT = 4 };

    struct Events {
        std::function<void()> onTap;
        std::function<void(Direction)> onSwipe; // over a picture that isn't enlarged
        /// Asked when a finger comes. False leaves the touch without effect.
        std::function<bool()> mayTouch;
        /// Only a picture can be enlarged.
        std::function<bool()> hasPicture;
    };

    /// As large as the stage it is put on.
    static TouchLayout* create(const engine::Size& size, PictureZoom& zoom, Events events);

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;

private:
    void registerEvent();
    void turnWheelOver(const engine::EventScroll& scroll);
    void beginTouch(const engine::Touch& touch);
    void moveTouch(const engine::Touch& touch);
    void endTouch(const engine::Touch& touch);
    void noticeSwipe(const engine::Vec2& way);
    /// Between the two fingers.
    float pinchLength() const;

    PictureZoom* m_zoom = nullptr;
    Events m_events;
    std::map<int, engine::Vec2> m_fingers; // by slot; in the stage's points, like the next
    std::optional<engine::Vec2> m_start;   // of a finger that no other has joined
    std::optional<Direction> m_swipe;
    float m_sinceTouch = 1; // seconds since a finger touched first; stops at 1
};
