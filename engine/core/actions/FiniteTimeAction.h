#pragma once

#include "engine/core/actions/Action.h"

namespace engine {

/// An action that knows how long it takes, so that it can be part of a Sequence.
class FiniteTimeAction : public Action {
public:
    FiniteTimeAction* clone() const override { return nullptr; }
    FiniteTimeAction* reverse() const override { return nullptr; }

    /// In seconds.
    float getDuration() const { return m_duration; }

protected:
    explicit FiniteTimeAction(float duration = 0) : m_duration(duration) {}

    float m_duration;
};

} // namespace engine
