#pragma once

#include "engine/core/actions/FiniteTimeAction.h"

namespace engine {

/// An action that takes time. The first frame only arms it: update() gets 0, whatever time that frame took.
class ActionInterval : public FiniteTimeAction {
public:
    ActionInterval* clone() const override { return nullptr; }
    ActionInterval* reverse() const override { return nullptr; }

    bool isDone() const override { return m_elapsed >= m_duration; }
    void startWithTarget(Node* target) override;
    void step(float deltaTime) override;

    /// Seconds since the first frame. Stays 0 within a Sequence, which calls update() alone.
    float getElapsed() const { return m_elapsed; }

protected:
    /// A duration of 0 becomes the shortest that can be divided by.
    explicit ActionInterval(float duration = 0);

    float m_elapsed = 0;
    bool m_firstTick = true;
};

} // namespace engine
