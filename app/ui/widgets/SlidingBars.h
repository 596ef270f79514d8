#pragma once

#include "engine/core/Geometry.h"

#include <cstdint>

namespace engine {
class Node;
}

namespace engine::ui {
class Layout;
}

/// The two bars over a picture, which slide out while nobody uses them. Main thread only.
class SlidingBars {
public:
    struct Place {
        engine::Vec2 shown;
        engine::Vec2 wayOut; // from there
    };

    /// Both are as wide as the page, which must outlive this, and are set aside until placed.
    SlidingBars(engine::Node& page, float height, std::uint8_t opacity);

    engine::ui::Layout& getTop() { return *m_top.layout; }
    engine::ui::Layout& getBottom() { return *m_bottom.layout; }

    /// Shows them there at once.
    void place(const Place& top, const Place& bottom);
    /// For a layout without them.
    void setAside();

    void toggle();
    void hide();
    /// For a while.
    void keepShown();
    void update(float seconds);

private:
    enum class State { ASIDE, SHOWN, SLIDING, HIDDEN };
    struct Bar {
        engine::ui::Layout* layout; // the page's child
        Place place;
    };

    static void show(Bar& bar, const Place& place);
    void slideTo(State end);

    Bar m_top;
    Bar m_bottom;
    State m_state = State::ASIDE;
    float m_timeToHide = 0; // seconds
};
