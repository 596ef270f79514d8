#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <cstddef>
#include <functional>
#include <initializer_list>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace engine {

class Event;
class EventCustom;
class EventListener;
class EventListenerCustom;
class EventListenerTouchOneByOne;
class EventTouch;
class Node;
class Touch;
struct Vec2;

/// Routes touches, samples and named notifications to the listeners that asked for them.
///
/// A listener has either a fixed priority (lower is called first) or the priority of a node:
/// the node drawn in front is called first. Negative fixed priorities come before all nodes,
/// positive ones after them. Callbacks may add and remove listeners: an added one is called
/// from the next event on, a removed one is not called again.
class EventDispatcher : public Ref {
public:
    EventDispatcher();
    ~EventDispatcher() override;

    /// A dispatcher starts disabled and then ignores every event.
    void setEnabled(bool enabled) { m_enabled = enabled; }
    bool isEnabled() const { return m_enabled; }

    /// These two ignore a listener that is not available or registered already, a null node and
    /// the fixed priority 0. The listener of a node is paused while the node is not running.
    void addListenerWithNodePriority(EventListener* listener, Node* node);
    void addListenerWithFixedPriority(EventListener* listener, int fixedPriority);

    /// Listens with the fixed priority 1. Whoever removes the listener later retains it.
    EventListenerCustom* addCustomEventListener(const std::string& eventName,
                                                const std::function<void(EventCustom*)>& callback);

    /// Ignores null and listeners that are not registered here.
    void removeEventListener(EventListener* listener);
    void removeListenersForNode(Node* node, bool recursive = false);

    /// Spares the listeners of the engine's own life-cycle events.
    void removeAllListeners();

    void pauseListenersForNode(Node* node, bool recursive = false);
    void resumeListenersForNode(Node* node, bool recursive = false);

    /// To be called when the drawing order of the node has changed.
    void setDirtyForNode(Node* node);

    void dispatchEvent(Event* event);

    /// The front-most node that would keep a touch at that point, in GL coordinates, to itself. Null also when a
    /// listener without a node would.
    Node* findTouchedNode(const Vec2& point);

private:
    enum DirtyFlag {
        NONE = 0,
        FIXED_PRIORITY = 1,
        NODE_PRIORITY = 2,
    };

    using NodePriorities = std::unordered_map<const Node*, int>;
    using Listeners = std::vector<RefPtr<EventListener>>;
    /// Returns true to end the walk.
    using ListenerFunction = std::function<bool(EventListener*)>;

    /// The listeners of one id. Removal during a dispatch leaves an empty slot, so that running
    /// walks keep their place.
    struct ListenerLists {
        Listeners fixedListeners;      // ascending by priority once sorted
        Listeners nodeListeners;       // front-most node first once sorted
        std::size_t negativeCount = 0; // leading fixed listeners with a priority below 0
        int dirtyFlags = NONE;
        int runningWalks = 0; // while above 0 the lists are neither sorted nor compacted

        void pushBack(EventListener* listener);
        void dropEmptySlots();
        bool empty() const { return fixedListeners.empty() && nodeListeners.empty(); }
    };

    ListenerLists* findLists(const std::string& listenerId);

    void addListener(EventListener* listener);
    void addListenerNow(EventListener* listener);
    void associateNodeAndListener(Node* node, EventListener* listener);
    void dissociateNodeAndListener(Node* node, EventListener* listener);
    void unregister(EventListener* listener);
    Listeners takePendingListeners(const std::function<bool(const EventListener*)>& matches);
    void removeListenersForId(const std::string& listenerId);
    void setPausedForNode(Node* node, bool paused, bool recursive);

    void markDirtyNodes();
    void sortListeners(std::initializer_list<ListenerLists*> listsOfEvent);
    static void sortFixedListeners(ListenerLists& lists);
    static void sortNodeListeners(ListenerLists& lists, const NodePriorities& priorities);
    NodePriorities computeNodePriorities(Node* scene) const;
    void visitNode(Node* node, std::vector<Node*>& nodesWithListeners) const;

    static const std::string& listenerIdForEvent(const Event* event);
    static bool offerToListeners(const Listeners& listeners, std::size_t begin, std::size_t end,
                                 const ListenerFunction& onListener);
    static bool offerPerCamera(const Listeners& listeners, const ListenerFunction& onListener);
    static void dispatchToListeners(ListenerLists& lists, const ListenerFunction& onListener);
    static void dispatchToListenersPerCamera(ListenerLists& lists, const ListenerFunction& onListener);
    void dispatchTouchEvent(EventTouch* event);
    static bool offerTouch(EventListenerTouchOneByOne* listener, Touch* touch, EventTouch* event);
    void updateListeners();

    std::unordered_map<std::string, ListenerLists> m_listenerMap;
    std::unordered_map<Node*, std::vector<EventListener*>> m_nodeListenersMap;
    std::unordered_set<Node*> m_dirtyNodes; // only nodes with an entry in m_nodeListenersMap
    Listeners m_pendingListeners;           // added during a dispatch
    Listeners m_removedListeners;           // removed during a dispatch; their callbacks may still be running
    int m_dispatchDepth = 0;
    bool m_enabled = false;
};

} // namespace engine
