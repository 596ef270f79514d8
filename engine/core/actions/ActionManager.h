#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"
#include "engine/core/Vector.h"

#include <cstddef>
#include <list>
#include <unordered_map>

namespace engine {

class Action;
class Node;

/// Runs the actions of all nodes, once per frame. Holds a node while it has actions, and each action until it is done
/// or removed. Actions may add and remove actions of any node, themselves included, while they run. Main thread only.
class ActionManager : public Ref {
public:
    ActionManager();
    ~ActionManager() override;

    /// Starts the action at once. Only a node's first action decides whether the node's actions are paused.
    void addAction(Action* action, Node* target, bool paused);
    /// Removed actions are not stopped: the node stays as they left it.
    void removeAction(Action* action);
    void removeAllActionsFromTarget(Node* target);

    /// Without effect on a node that has no actions.
    void pauseTarget(Node* target) { setPaused(target, true); }
    void resumeTarget(Node* target) { setPaused(target, false); }

    /// Whether an action runs that isn't paused.
    bool isActive() const;

    /// One frame; the time is in seconds.
    void update(float deltaTime);

private:
    struct ActionElement {
        RefPtr<Node> target;
        Vector<Action*> actions;
        bool paused;
    };
    using Elements = std::list<ActionElement>;

    void setPaused(Node* target, bool paused);
    void stepActions(Elements::iterator element, float deltaTime);
    void removeActionAt(Elements::iterator element, std::size_t index);
    void removeElement(Elements::iterator element);

    Elements m_elements; // in the order in which the nodes got their first actions
    std::unordered_map<Node*, Elements::iterator> m_elementOfTarget;

    // What update() is at. The current element stays in the list, even without actions, until its turn is over.
    ActionElement* m_currentElement = nullptr;
    Action* m_currentAction = nullptr; // null once it was removed
    std::ptrdiff_t m_actionIndex = 0;
};

} // namespace engine
