#pragma once

#include "engine/core/Event.h"

#include <vector>

namespace engine {

class Touch;

/// The touches that changed in one phase, in the order the platform reported them.
class EventTouch : public Event {
public:
    enum class Phase {
        BEGAN = 0,
        MOVED = 1,
        ENDED = 2,
        CANCELLED = 3,
    };

    EventTouch();

    /// The sender sets the phase before it dispatches the event.
    void setPhase(Phase phase) { m_phase = phase; }
    Phase getPhase() const { return m_phase; }

    /// The event doesn't retain its touches; the GL view that made them does.
    void addTouch(Touch* touch) { m_touches.push_back(touch); }
    void setTouches(const std::vector<Touch*>& touches) { m_touches = touches; }
    const std::vector<Touch*>& getTouches() const { return m_touches; }

private:
    Phase m_phase = Phase::BEGAN;
    std::vector<Touch*> m_touches;
};

} // namespace engine
