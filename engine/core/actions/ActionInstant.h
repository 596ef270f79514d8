#pragma once

#include "engine/core/actions/FiniteTimeAction.h"

namespace engine {

/// Has its whole effect in one step.
class ActionInstant : public FiniteTimeAction {
public:
    bool isDone() const override { return true; }
    void step(float deltaTime) override { update(1); }
};

} // namespace engine
