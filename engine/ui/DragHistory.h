#pragma once

#include "engine/core/Geometry.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace engine::ui {

/// The latest steps of a drag, which tell how fast the finger was when it lifted.
class DragHistory {
public:
    /// The finger came down. Times are in milliseconds.
    void begin(std::int64_t time);
    void add(const Vec2& displacement, std::int64_t time);

    /// Points a second, of a finger that lifts at this time: the steps of the last moment count, since it may have
    /// rested after them. (0, 0) when they took half a second or more, and without any time to go by.
    Vec2 computeVelocity(std::int64_t time) const;

private:
    struct Step {
        Vec2 displacement;
        float seconds = 0; // since the step before, or since the finger came down
    };

    std::array<Step, 6> m_steps; // a ring
    std::size_t m_count = 0;     // since the drag began
    std::int64_t m_lastTime = 0;
};

} // namespace engine::ui
