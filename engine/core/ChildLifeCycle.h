#pragma once

#include "engine/core/Vector.h"

namespace engine {

class Node;

/// Lets the children of a node enter and exit with it, and takes them out again.
///
/// Each step runs code of the application, which may change the very list that is walked. So the walks go over a copy,
/// pass over children that have left meanwhile, and enter and exit each child once. Whatever is removed lives until the
/// end of the frame, so neither the walks nor the children's own operations need to hold it.
class ChildLifeCycle {
public:
    explicit ChildLifeCycle(Node& parent) : m_parent(parent) {}

    void enterAll(const Vector<Node*>& children);
    /// For a child that comes while the parent is running.
    void enterLate(Node* child);
    void exitAll(const Vector<Node*>& children);
    void callAll(const Vector<Node*>& children, void (Node::*operation)());

    void remove(Vector<Node*>& children, Node* child, bool cleanup);
    void removeAll(Vector<Node*>& children, bool cleanup);

private:
    void enter(Node* child);
    /// The exit of a single child, with the transition that leads to it.
    void leave(Node* child);
    /// Enters a child that its callbacks gave to another running parent while it exited from this one.
    void enterWhereMoved(Node* child);
    void dismiss(Node* child, bool cleanup);

    Node& m_parent;
};

} // namespace engine
