#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"
#include "engine/core/Scheduler.h"

#include <functional>
#include <string>

namespace engine {

class Action;
class ActionManager;
class EventDispatcher;
class Node;

/// The side of a node that timers, actions and event listeners work on. Only `Node` derives from it.
///
/// What is registered while the node is not running starts paused and runs from `Node::onEnter` on.
class NodeServices : public Ref {
public:
    virtual bool isRunning() const { return m_running; }
    virtual void resume();
    virtual void pause();

    virtual void setEventDispatcher(EventDispatcher* dispatcher);
    virtual EventDispatcher* getEventDispatcher() const { return m_eventDispatcher.get(); }
    virtual void setActionManager(ActionManager* actionManager);
    virtual ActionManager* getActionManager() { return m_actionManager.get(); }
    virtual const ActionManager* getActionManager() const { return m_actionManager.get(); }
    virtual void setScheduler(Scheduler* scheduler);
    virtual Scheduler* getScheduler() { return m_scheduler.get(); }
    virtual const Scheduler* getScheduler() const { return m_scheduler.get(); }

    virtual Action* runAction(Action* action);
    void stopAllActions();

    /// Calls `update` every frame.
    void scheduleUpdate();
    void unscheduleUpdate();
    /// Intervals and delays are in seconds; interval 0 means every frame.
    void schedule(ScheduleSelector selector);
    void schedule(ScheduleSelector selector, float interval);
    void scheduleOnce(ScheduleSelector selector, float delay);
    void schedule(const std::function<void(float)>& callback, const std::string& key);
    void schedule(const std::function<void(float)>& callback, float interval, const std::string& key);
    /// Calls back `repeat` + 1 times.
    void schedule(const std::function<void(float)>& callback, float interval, unsigned int repeat, float delay,
                  const std::string& key);
    void scheduleOnce(const std::function<void(float)>& callback, float delay, const std::string& key);
    void unschedule(ScheduleSelector selector);
    void unschedule(const std::string& key);
    /// Ends every timer of the node and its per-frame update.
    void unscheduleAllCallbacks();
    bool isScheduled(const std::string& key) const;

protected:
    // Held here, because nodes may live longer than the director.
    RefPtr<Scheduler> m_scheduler;
    RefPtr<ActionManager> m_actionManager;
    RefPtr<EventDispatcher> m_eventDispatcher;
    bool m_running = false;

private:
    friend class Node;

    NodeServices();
    ~NodeServices() override;

    /// For the node's destructor: ends everything that works on it.
    void leaveServices();
    Node* getNode();
};

} // namespace engine
