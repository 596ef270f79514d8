#pragma once

#include "engine/core/Clonable.h"
#include "engine/core/Ref.h"

#include <string>

namespace engine {

class Node;

/// Changes a node over time, or calls back at a moment of a timeline. Hand one to Node::runAction(), which keeps it
/// until it is done. Main thread only.
class Action : public Ref, public Clonable {
public:
    std::string description() const;

    /// An autoreleased copy with the same parameters, not started.
    Action* clone() const override { return nullptr; }
    /// An autoreleased action that takes the effect back; null where there is none.
    virtual Action* reverse() const { return nullptr; }

    virtual bool isDone() const { return true; }
    virtual void startWithTarget(Node* target);
    /// Called at the end, not when the action is removed before it.
    virtual void stop();
    /// One frame; the time is in seconds.
    virtual void step(float deltaTime) {}
    /// Sets the state at a moment from 0, the start, to 1, the end.
    virtual void update(float progress) {}

    Node* getTarget() const { return m_target; }
    /// Stays set after stop().
    Node* getOriginalTarget() const { return m_originalTarget; }

    int getTag() const { return m_tag; }
    void setTag(int tag) { m_tag = tag; }

protected:
    // The action manager holds the node for as long as the action runs.
    Node* m_originalTarget = nullptr;
    Node* m_target = nullptr;
    int m_tag = -1;
};

} // namespace engine
