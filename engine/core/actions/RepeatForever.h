#pragma once

#include "engine/core/RefPtr.h"
#include "engine/core/actions/ActionInterval.h"

namespace engine {

/// Starts an action again each time that it ends. Time beyond an end counts for the next round.
class RepeatForever : public ActionInterval {
public:
    /// Null when the action is null.
    static RepeatForever* create(ActionInterval* action);

    RepeatForever* clone() const override { return create(m_inner->clone()); }
    /// Null when the action has no reverse.
    RepeatForever* reverse() const override { return create(m_inner->reverse()); }

    bool isDone() const override { return false; }
    void startWithTarget(Node* target) override;
    void step(float deltaTime) override;

private:
    explicit RepeatForever(ActionInterval* action) : m_inner(action) {}

    RefPtr<ActionInterval> m_inner;
};

} // namespace engine
