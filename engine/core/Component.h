#pragma once

#include "engine/core/Ref.h"

#include <string>

namespace engine {

class Node;

/// A named piece of behaviour for a node, added by Node::addComponent(). One component has one node at most.
class Component : public Ref {
public:
    virtual bool init() { return true; }

    /// The node entered or left the running scene.
    virtual void onEnter() {}
    virtual void onExit() {}
    /// The component was added to or removed from its node; the owner is set during both.
    virtual void onAdd() {}
    virtual void onRemove() {}
    /// Each frame, in seconds, if the node has scheduled its own update.
    virtual void update(float deltaTime) {}

    virtual bool isEnabled() const { return m_enabled; }
    virtual void setEnabled(bool enabled) { m_enabled = enabled; }

    const std::string& getName() const { return m_name; }

    Node* getOwner() const { return m_owner; }
    void setOwner(Node* owner) { m_owner = owner; }

protected:
    Component() = default;

    Node* m_owner = nullptr; // holds this component, not the other way round
    std::string m_name;      // set by a subclass when constructed, then never changed
    bool m_enabled = true;
};

} // namespace engine
