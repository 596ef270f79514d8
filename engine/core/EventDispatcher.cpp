#include "engine/core/EventDispatcher.h"

#include "engine/core/Director.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventListenerAcceleration.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/EventListenerTouchAllAtOnce.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/EventTouch.h"
#include "engine/core/Scene.h"
#include "engine/core/Touch.h"
#include "engine/renderer/Camera.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace engine {

namespace {

constexpr std::size_t LIST_CAPACITY = 100;
constexpr std::size_t PENDING_CAPACITY = 50;

/// Counts a running call, also when a callback throws.
class CallCounter {
public:
    explicit CallCounter(int& count) : m_count(count) { ++m_count; }
    ~CallCounter() { --m_count; }
    CallCounter(const CallCounter&) = delete;
    CallCounter& operator=(const CallCounter&) = delete;

private:
    int& m_count;
};

/// Gives the visiting camera back afterwards: a callback may dispatch a touch event of its own.
class VisitingCameraScope {
public:
    VisitingCameraScope() = default;
    ~VisitingCameraScope() { Camera::visitingCamera = m_previous; }
    VisitingCameraScope(const VisitingCameraScope&) = delete;
    VisitingCameraScope& operator=(const VisitingCameraScope&) = delete;

private:
    Camera* m_previous = Camera::visitingCamera;
};

Scene* getRunningScene() {
    const Director* director = Director::getInstanceIfExists();
    return director ? director->getRunningScene() : nullptr;
}

bool isInternalListenerId(const std::string& listenerId) {
    return listenerId == "event_come_to_foreground" || listenerId == "event_come_to_background" ||
           listenerId == "event_renderer_recreated";
}

} // namespace

void EventDispatcher::ListenerLists::pushBack(EventListener* listener) {
    Listeners& list = listener->getFixedPriority() == 0 ? nodeListeners : fixedListeners;
    if (list.capacity() == 0)
        list.reserve(LIST_CAPACITY);
    list.push_back(listener);
}

void EventDispatcher::ListenerLists::dropEmptySlots() {
    const auto isEmpty = [](const RefPtr<EventListener>& slot) { return !slot; };
    std::erase_if(fixedListeners, isEmpty);
    std::erase_if(nodeListeners, isEmpty);
}

EventDispatcher::EventDispatcher() {
    m_pendingListeners.reserve(PENDING_CAPACITY);
}

EventDispatcher::~EventDispatcher() {
    for (const auto& [listenerId, lists] : m_listenerMap)
        removeListenersForId(listenerId);
    updateListeners();
}

// Adding

void EventDispatcher::addListenerWithNodePriority(EventListener* listener, Node* node) {
    if (!node || listener->m_registered || !listener->checkAvailable())
        return;
    listener->m_node = node;
    listener->m_fixedPriority = 0;
    listener->m_registered = true;
    addListener(listener);
}

void EventDispatcher::addListenerWithFixedPriority(EventListener* listener, int fixedPriority) {
    if (fixedPriority == 0 || listener->m_registered || !listener->checkAvailable())
        return;
    listener->m_node = nullptr;
    listener->m_fixedPriority = fixedPriority;
    listener->m_registered = true;
    listener->m_paused = false;
    addListener(listener);
}

EventListenerCustom* EventDispatcher::addCustomEventListener(const std::string& eventName,
                                                             const std::function<void(EventCustom*)>& callback) {
    EventListenerCustom* listener = EventListenerCustom::create(eventName, callback);
    addListenerWithFixedPriority(listener, 1);
    return listener;
}

void EventDispatcher::addListener(EventListener* listener) {
    if (m_dispatchDepth > 0)
        m_pendingListeners.push_back(listener);
    else
        addListenerNow(listener);
}

void EventDispatcher::addListenerNow(EventListener* listener) {
    ListenerLists& lists = m_listenerMap[listener->m_listenerId];
    lists.pushBack(listener);
    Node* node = listener->m_node;
    if (!node) {
        lists.dirtyFlags |= FIXED_PRIORITY;
        return;
    }
    lists.dirtyFlags |= NODE_PRIORITY;
    associateNodeAndListener(node, listener);
    if (node->isRunning())
        resumeListenersForNode(node);
}

void EventDispatcher::associateNodeAndListener(Node* node, EventListener* listener) {
    m_nodeListenersMap[node].push_back(listener);
}

void EventDispatcher::dissociateNodeAndListener(Node* node, EventListener* listener) {
    const auto entry = m_nodeListenersMap.find(node);
    if (entry == m_nodeListenersMap.end())
        return;
    std::erase(entry->second, listener);
    if (entry->second.empty()) {
        m_nodeListenersMap.erase(entry);
        m_dirtyNodes.erase(node);
    }
}

// Removing

void EventDispatcher::removeEventListener(EventListener* listener) {
    if (!listener || !listener->m_registered)
        return;
    const auto isListener = [listener](const EventListener* other) { return other == listener; };
    if (!takePendingListeners(isListener).empty())
        return;
    ListenerLists* lists = findLists(listener->m_listenerId);
    if (!lists)
        return;
    const bool hasNode = listener->m_fixedPriority == 0;
    Listeners& list = hasNode ? lists->nodeListeners : lists->fixedListeners;
    const auto slot = std::find_if(list.begin(), list.end(), [&](const auto& other) { return isListener(other); });
    if (slot == list.end())
        return;

    RefPtr<EventListener> removed = std::move(*slot);
    unregister(removed);
    lists->dirtyFlags |= hasNode ? NODE_PRIORITY : FIXED_PRIORITY;
    if (m_dispatchDepth > 0) {
        m_removedListeners.push_back(std::move(removed));
        return;
    }
    list.erase(slot);
    if (lists->empty())
        m_listenerMap.erase(removed->m_listenerId);
}

void EventDispatcher::removeListenersForNode(Node* node, bool recursive) {
    // Held until the end: a listener's callbacks may own nodes of this very tree.
    Listeners listeners =
        takePendingListeners([node](const EventListener* listener) { return listener->m_node == node; });
    if (const auto entry = m_nodeListenersMap.find(node); entry != m_nodeListenersMap.end())
        listeners.insert(listeners.end(), entry->second.begin(), entry->second.end());
    for (const auto& listener : listeners)
        removeEventListener(listener);
    if (recursive) {
        const Vector<Node*> children = node->getChildren();
        for (Node* child : children)
            removeListenersForNode(child, true);
    }
}

void EventDispatcher::removeAllListeners() {
    for (const auto& [listenerId, lists] : m_listenerMap)
        if (!isInternalListenerId(listenerId))
            removeListenersForId(listenerId);
    if (m_dispatchDepth == 0)
        updateListeners();
}

/// Empties the slots of the id; the next update drops the listeners and the lists.
void EventDispatcher::removeListenersForId(const std::string& listenerId) {
    ListenerLists& lists = *findLists(listenerId);
    for (Listeners* list : {&lists.nodeListeners, &lists.fixedListeners}) {
        for (auto& slot : *list) {
            if (slot) {
                unregister(slot);
                m_removedListeners.push_back(std::move(slot));
            }
        }
    }
    Listeners pending =
        takePendingListeners([&](const EventListener* listener) { return listener->m_listenerId == listenerId; });
    std::move(pending.begin(), pending.end(), std::back_inserter(m_removedListeners));
}

EventDispatcher::Listeners
EventDispatcher::takePendingListeners(const std::function<bool(const EventListener*)>& matches) {
    const auto firstTaken = std::stable_partition(m_pendingListeners.begin(), m_pendingListeners.end(),
                                                  [&](const auto& listener) { return !matches(listener); });
    Listeners taken(std::make_move_iterator(firstTaken), std::make_move_iterator(m_pendingListeners.end()));
    m_pendingListeners.erase(firstTaken, m_pendingListeners.end());
    for (const auto& listener : taken)
        unregister(listener);
    return taken;
}

void EventDispatcher::unregister(EventListener* listener) {
    listener->m_registered = false;
    if (Node* node = std::exchange(listener->m_node, nullptr))
        dissociateNodeAndListener(node, listener);
    listener->onRemoved();
}

/// Applies what callbacks removed and added during the dispatch.
void EventDispatcher::updateListeners() {
    // Dropped last: a listener's callbacks may own objects whose destructors remove listeners.
    const Listeners removed = std::exchange(m_removedListeners, {});
    if (!removed.empty()) {
        for (auto& [listenerId, lists] : m_listenerMap)
            lists.dropEmptySlots();
        std::erase_if(m_listenerMap, [](const auto& entry) { return entry.second.empty(); });
    }
    const Listeners added(m_pendingListeners.begin(), m_pendingListeners.end());
    m_pendingListeners.clear();
    for (const auto& listener : added)
        addListenerNow(listener);
}

// Pausing

void EventDispatcher::pauseListenersForNode(Node* node, bool recursive) {
    setPausedForNode(node, true, recursive);
}

void EventDispatcher::resumeListenersForNode(Node* node, bool recursive) {
    setPausedForNode(node, false, recursive);
    setDirtyForNode(node);
}

void EventDispatcher::setPausedForNode(Node* node, bool paused, bool recursive) {
    if (const auto entry = m_nodeListenersMap.find(node); entry != m_nodeListenersMap.end())
        for (EventListener* listener : entry->second)
            listener->m_paused = paused;
    for (const auto& listener : m_pendingListeners)
        if (listener->m_node == node)
            listener->m_paused = paused;
    if (recursive)
        for (Node* child : node->getChildren())
            setPausedForNode(child, paused, true);
}

// Order

void EventDispatcher::setDirtyForNode(Node* node) {
    // Entering a large scene comes here once for each node: stop when there is nothing left to mark.
    if (m_dirtyNodes.size() == m_nodeListenersMap.size())
        return;
    if (m_nodeListenersMap.contains(node))
        m_dirtyNodes.insert(node);
    for (Node* child : node->getChildren())
        setDirtyForNode(child);
}

void EventDispatcher::markDirtyNodes() {
    for (Node* node : m_dirtyNodes)
        for (const EventListener* listener : m_nodeListenersMap[node])
            findLists(listener->m_listenerId)->dirtyFlags |= NODE_PRIORITY;
    m_dirtyNodes.clear();
}

/// Walks the scene at most once, however many of the event's lists need the nodes' order.
void EventDispatcher::sortListeners(std::initializer_list<ListenerLists*> listsOfEvent) {
    Scene* scene = getRunningScene();
    NodePriorities priorities;
    for (ListenerLists* lists : listsOfEvent) {
        // An outer dispatch that is still walking the lists needs them as they are.
        if (!lists || lists->dirtyFlags == NONE || lists->runningWalks > 0)
            continue;
        lists->dropEmptySlots();
        if (lists->dirtyFlags & FIXED_PRIORITY) {
            sortFixedListeners(*lists);
            lists->dirtyFlags &= ~FIXED_PRIORITY;
        }
        // Without a running scene the nodes have no order yet.
        if (lists->dirtyFlags & NODE_PRIORITY && scene) {
            if (priorities.empty() && !lists->nodeListeners.empty())
                priorities = computeNodePriorities(scene);
            sortNodeListeners(*lists, priorities);
            lists->dirtyFlags &= ~NODE_PRIORITY;
        }
    }
}

void EventDispatcher::sortFixedListeners(ListenerLists& lists) {
    Listeners& listeners = lists.fixedListeners;
    std::stable_sort(listeners.begin(), listeners.end(), [](const auto& left, const auto& right) {
        return left->m_fixedPriority < right->m_fixedPriority;
    });
    lists.negativeCount = std::count_if(listeners.begin(), listeners.end(),
                                        [](const auto& listener) { return listener->m_fixedPriority < 0; });
}

void EventDispatcher::sortNodeListeners(ListenerLists& lists, const NodePriorities& priorities) {
    std::vector<std::pair<int, RefPtr<EventListener>>> byPriority;
    byPriority.reserve(lists.nodeListeners.size());
    for (auto& listener : lists.nodeListeners) {
        const auto priority = priorities.find(listener->m_node);
        byPriority.emplace_back(priority == priorities.end() ? 0 : priority->second, std::move(listener));
    }
    std::stable_sort(byPriority.begin(), byPriority.end(),
                     [](const auto& left, const auto& right) { return left.first > right.first; });
    std::transform(byPriority.begin(), byPriority.end(), lists.nodeListeners.begin(),
                   [](auto& entry) { return std::move(entry.second); });
}

/// Numbers the nodes that have listeners from 1, in drawing order. Nodes outside the scene get no number.
EventDispatcher::NodePriorities EventDispatcher::computeNodePriorities(Node* scene) const {
    std::vector<Node*> nodes;
    nodes.reserve(m_nodeListenersMap.size());
    visitNode(scene, nodes);
    std::stable_sort(nodes.begin(), nodes.end(), [](const Node* left, const Node* right) {
        return left->getGlobalZOrder() < right->getGlobalZOrder();
    });

    NodePriorities priorities(nodes.size());
    int priority = 0;
    for (const Node* node : nodes)
        priorities[node] = ++priority;
    return priorities;
}

void EventDispatcher::visitNode(Node* node, std::vector<Node*>& nodesWithListeners) const {
    node->sortAllChildren();
    const Vector<Node*>& children = node->getChildren();
    auto child = children.begin();
    for (; child != children.end() && (*child)->getLocalZOrder() < 0; ++child)
        visitNode(*child, nodesWithListeners);
    if (m_nodeListenersMap.contains(node))
        nodesWithListeners.push_back(node);
    for (; child != children.end(); ++child)
        visitNode(*child, nodesWithListeners);
}

// Dispatching

void EventDispatcher::dispatchEvent(Event* event) {
    if (!m_enabled)
        return;
    markDirtyNodes();
    {
        const CallCounter running(m_dispatchDepth);
        if (event->getType() == Event::Type::TOUCH) {
            dispatchTouchEvent(static_cast<EventTouch*>(event));
        } else if (ListenerLists* lists = findLists(listenerIdForEvent(event))) {
            sortListeners({lists});
            const auto onListener = [event](EventListener* listener) {
                event->setCurrentTarget(listener->m_node);
                listener->m_onEvent(event);
                return event->isStopped();
            };
            if (event->getType() == Event::Type::MOUSE)
                dispatchToListenersPerCamera(*lists, onListener);
            else
                dispatchToListeners(*lists, onListener);
        }
    }
    if (m_dispatchDepth == 0)
        updateListeners();
}

EventDispatcher::ListenerLists* EventDispatcher::findLists(const std::string& listenerId) {
    const auto entry = m_listenerMap.find(listenerId);
    return entry == m_listenerMap.end() ? nullptr : &entry->second;
}

const std::string& EventDispatcher::listenerIdForEvent(const Event* event) {
    static const std::string mouse = "__engine_mouse";
    static const std::string focus = "__engine_focus_event";
    static const std::string gameController = "__engine_controller";
    static const std::string none;
    switch (event->getType()) {
    case Event::Type::KEYBOARD:
        return EventListenerKeyboard::LISTENER_ID;
    case Event::Type::ACCELERATION:
        return EventListenerAcceleration::LISTENER_ID;
    case Event::Type::MOUSE:
        return mouse;
    case Event::Type::FOCUS:
        return focus;
    case Event::Type::GAME_CONTROLLER:
        return gameController;
    case Event::Type::CUSTOM:
        return static_cast<const EventCustom*>(event)->getEventName();
    case Event::Type::TOUCH:
        break;
    }
    return none;
}

bool EventDispatcher::offerToListeners(const Listeners& listeners, std::size_t begin, std::size_t end,
                                       const ListenerFunction& onListener) {
    for (std::size_t index = begin; index < end; ++index) {
        EventListener* listener = listeners[index];
        if (listener && listener->m_enabled && !listener->m_paused && onListener(listener))
            return true;
    }
    return false;
}

/// The camera drawn last is asked first. A node that a callback resumes must not receive the touch
/// that resumed it, so the listeners are chosen before the first call.
bool EventDispatcher::offerPerCamera(const Listeners& listeners, const ListenerFunction& onListener) {
    Scene* scene = getRunningScene();
    if (!scene || listeners.empty())
        return false;
    std::vector<std::size_t> active;
    active.reserve(listeners.size());
    for (std::size_t index = 0; index < listeners.size(); ++index) {
        const EventListener* listener = listeners[index];
        if (listener && listener->m_enabled && !listener->m_paused)
            active.push_back(index);
    }

    const std::vector<Camera*>& sceneCameras = scene->getCameras();
    const std::vector<RefPtr<Camera>> cameras(sceneCameras.rbegin(), sceneCameras.rend());
    const VisitingCameraScope scope;
    for (const auto& camera : cameras) {
        if (!camera->isVisible())
            continue;
        Camera::visitingCamera = camera;
        for (const std::size_t index : active) {
            EventListener* listener = listeners[index]; // null once a callback has removed it
            if (listener && onListener(listener))
                return true;
        }
    }
    return false;
}

void EventDispatcher::dispatchToListeners(ListenerLists& lists, const ListenerFunction& onListener) {
    const CallCounter walk(lists.runningWalks);
    const Listeners& fixed = lists.fixedListeners;
    if (!offerToListeners(fixed, 0, lists.negativeCount, onListener) &&
        !offerToListeners(lists.nodeListeners, 0, lists.nodeListeners.size(), onListener))
        offerToListeners(fixed, lists.negativeCount, fixed.size(), onListener);
}

void EventDispatcher::dispatchToListenersPerCamera(ListenerLists& lists, const ListenerFunction& onListener) {
    const CallCounter walk(lists.runningWalks);
    const Listeners& fixed = lists.fixedListeners;
    if (!offerToListeners(fixed, 0, lists.negativeCount, onListener) &&
        !offerPerCamera(lists.nodeListeners, onListener))
        offerToListeners(fixed, lists.negativeCount, fixed.size(), onListener);
}

/// Each touch goes to the single-touch listeners until one consumes it; the multi-touch
/// listeners get the others together.
void EventDispatcher::dispatchTouchEvent(EventTouch* event) {
    ListenerLists* oneByOne = findLists(EventListenerTouchOneByOne::LISTENER_ID);
    ListenerLists* allAtOnce = findLists(EventListenerTouchAllAtOnce::LISTENER_ID);
    sortListeners({oneByOne, allAtOnce});

    std::vector<Touch*> remaining = event->getTouches();
    if (oneByOne) {
        for (Touch* touch : event->getTouches()) {
            bool consumed = false;
            dispatchToListenersPerCamera(*oneByOne, [&](EventListener* listener) {
                consumed = offerTouch(static_cast<EventListenerTouchOneByOne*>(listener), touch, event);
                return consumed || event->isStopped();
            });
            if (event->isStopped())
                return;
            if (consumed)
                std::erase(remaining, touch);
        }
    }
    if (!allAtOnce || remaining.empty())
        return;

    dispatchToListenersPerCamera(*allAtOnce, [&](EventListener* anyListener) {
        const auto* listener = static_cast<EventListenerTouchAllAtOnce*>(anyListener);
        event->setCurrentTarget(listener->m_node);
        if (const auto& callback = listener->callbackFor(event->getPhase()))
            callback(remaining, event);
        return event->isStopped();
    });
}

Node* EventDispatcher::findTouchedNode(const Vec2& point) {
    ListenerLists* lists = findLists(EventListenerTouchOneByOne::LISTENER_ID);
    if (!lists)
        return nullptr;
    markDirtyNodes();
    sortListeners({lists});
    const auto touch = makeRef<Touch>();
    const Vec2 viewPoint = Director::getInstance()->convertFromGL(point);
    touch->updatePoint(0, viewPoint.x, viewPoint.y);
    EventTouch event;
    Node* touched = nullptr;
    dispatchToListenersPerCamera(*lists, [&](EventListener* anyListener) {
        const auto* listener = static_cast<EventListenerTouchOneByOne*>(anyListener);
        const bool claims =
            listener->consumesTouches() &&
            (listener->wouldClaim ? listener->wouldClaim(touch) : listener->onTouchBegan(touch, &event));
        if (claims)
            touched = listener->m_node;
        return claims;
    });
    return touched;
}

/// Returns whether the listener consumed the touch.
bool EventDispatcher::offerTouch(EventListenerTouchOneByOne* listener, Touch* touch, EventTouch* event) {
    event->setCurrentTarget(listener->m_node);
    const EventTouch::Phase phase = event->getPhase();
    if (phase == EventTouch::Phase::BEGAN) {
        if (!listener->onTouchBegan || !listener->onTouchBegan(touch, event))
            return false;
        if (listener->m_registered)
            listener->claim(touch);
    } else {
        if (!listener->hasClaimed(touch))
            return false;
        const auto& callback = phase == EventTouch::Phase::MOVED   ? listener->onTouchMoved
                               : phase == EventTouch::Phase::ENDED ? listener->onTouchEnded
                                                                   : listener->onTouchCancelled;
        if (callback)
            callback(touch, event);
        if (phase != EventTouch::Phase::MOVED)
            listener->forget(touch);
    }
    return listener->m_registered && listener->consumesTouches();
}

} // namespace engine
