#include "engine/core/ChildLifeCycle.h"

#include "engine/core/Node.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace engine {

void ChildLifeCycle::enterAll(const Vector<Node*>& children) {
    // Children that a callback adds to a parent that isn't running yet wait for this loop: repeat until none came.
    Vector<Node*> entered;
    do {
        entered = children;
        for (Node* child : entered)
            if (child->m_parent == &m_parent)
                enter(child);
    } while (!std::equal(entered.begin(), entered.end(), children.begin(), children.end()));
}

void ChildLifeCycle::enterLate(Node* child) {
    if (child->m_enteringOrExiting)
        return; // whoever called it sees to the rest
    enter(child);
    if (child->m_parent == &m_parent && child->m_running && m_parent.m_isTransitionFinished)
        child->onEnterTransitionDidFinish();
}

void ChildLifeCycle::enter(Node* child) {
    if (child->m_running || child->m_enteringOrExiting)
        return;
    const bool wasRunning = m_parent.m_running; // not yet, where the parent enters with all its children
    child->m_enteringOrExiting = true;
    child->onEnter();
    child->m_enteringOrExiting = false;
    // Its callbacks may have taken it out of the running tree, alone or together with its parent.
    const Node* parent = child->m_parent;
    const bool stays = parent == &m_parent ? parent->m_running == wasRunning : parent && parent->m_running;
    if (!stays)
        leave(child);
}

void ChildLifeCycle::exitAll(const Vector<Node*>& children) {
    const Vector<Node*> exiting = children;
    for (Node* child : exiting) {
        if (child->m_parent == &m_parent && child->m_running && !child->m_enteringOrExiting) {
            child->m_enteringOrExiting = true;
            child->onExit();
            child->m_enteringOrExiting = false;
            enterWhereMoved(child);
        }
    }
}

void ChildLifeCycle::leave(Node* child) {
    if (!child->m_running || child->m_enteringOrExiting)
        return;
    child->m_enteringOrExiting = true;
    child->onExitTransitionDidStart();
    child->onExit();
    child->m_enteringOrExiting = false;
    enterWhereMoved(child);
}

void ChildLifeCycle::enterWhereMoved(Node* child) {
    Node* parent = child->m_parent;
    if (parent && parent != &m_parent && parent->m_running)
        ChildLifeCycle(*parent).enterLate(child);
}

void ChildLifeCycle::callAll(const Vector<Node*>& children, void (Node::*operation)()) {
    const Vector<Node*> called = children;
    for (Node* child : called)
        if (child->m_parent == &m_parent)
            (child->*operation)();
}

void ChildLifeCycle::remove(Vector<Node*>& children, Node* child, bool cleanup) {
    if (!children.contains(child))
        return;
    dismiss(child, cleanup);
    children.eraseObject(child);
}

void ChildLifeCycle::removeAll(Vector<Node*>& children, bool cleanup) {
    while (!children.empty()) {
        // The children stay in the list until all have left, so that their callbacks find each other.
        const Vector<Node*> leaving = children;
        for (Node* child : leaving)
            if (child->m_parent == &m_parent)
                dismiss(child, cleanup);
        Vector<Node*> added;
        for (Node* child : children)
            if (child->m_parent == &m_parent)
                added.pushBack(child);
        children = std::move(added);
    }
}

void ChildLifeCycle::dismiss(Node* child, bool cleanup) {
    std::ignore = RefPtr<Node>(child).autorelease(); // until the end of the frame
    leave(child);
    if (child->m_parent != &m_parent)
        return; // its own callbacks have removed it already, or moved it elsewhere
    if (cleanup)
        child->cleanup();
    child->setParent(nullptr);
}

} // namespace engine
