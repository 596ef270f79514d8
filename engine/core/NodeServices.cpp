#include "engine/core/NodeServices.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/Node.h"
#include "engine/core/actions/Action.h"
#include "engine/core/actions/ActionManager.h"

namespace engine {

NodeServices::NodeServices()
    : m_scheduler(Director::getInstance()->getScheduler()),
      m_actionManager(Director::getInstance()->getActionManager()),
      m_eventDispatcher(Director::getInstance()->getEventDispatcher()) {}

NodeServices::~NodeServices() = default;

void NodeServices::leaveServices() {
    stopAllActions();
    unscheduleAllCallbacks();
    m_eventDispatcher->removeListenersForNode(getNode());
}

Node* NodeServices::getNode() {
    return static_cast<Node*>(this);
}

void NodeServices::resume() {
    m_scheduler->resumeTarget(this);
    m_actionManager->resumeTarget(getNode());
    m_eventDispatcher->resumeListenersForNode(getNode());
}

void NodeServices::pause() {
    m_scheduler->pauseTarget(this);
    m_actionManager->pauseTarget(getNode());
    m_eventDispatcher->pauseListenersForNode(getNode());
}

void NodeServices::setEventDispatcher(EventDispatcher* dispatcher) {
    if (m_eventDispatcher != dispatcher) {
        m_eventDispatcher->removeListenersForNode(getNode());
        m_eventDispatcher = dispatcher;
    }
}

void NodeServices::setActionManager(ActionManager* actionManager) {
    if (m_actionManager != actionManager) {
        stopAllActions();
        m_actionManager = actionManager;
    }
}

void NodeServices::setScheduler(Scheduler* scheduler) {
    if (m_scheduler != scheduler) {
        unscheduleAllCallbacks();
        m_scheduler = scheduler;
    }
}

Action* NodeServices::runAction(Action* action) {
    m_actionManager->addAction(action, getNode(), !m_running);
    return action;
}

void NodeServices::stopAllActions() {
    m_actionManager->removeAllActionsFromTarget(getNode());
}

void NodeServices::scheduleUpdate() {
    m_scheduler->scheduleUpdate(getNode(), 0, !m_running);
}

void NodeServices::unscheduleUpdate() {
    m_scheduler->unscheduleUpdate(this);
}

void NodeServices::schedule(ScheduleSelector selector) {
    schedule(selector, 0);
}

void NodeServices::schedule(ScheduleSelector selector, float interval) {
    m_scheduler->schedule(selector, this, interval, REPEAT_FOREVER, 0, !m_running);
}

void NodeServices::scheduleOnce(ScheduleSelector selector, float delay) {
    m_scheduler->schedule(selector, this, 0, 0, delay, !m_running);
}

void NodeServices::schedule(const std::function<void(float)>& callback, const std::string& key) {
    schedule(callback, 0, key);
}

void NodeServices::schedule(const std::function<void(float)>& callback, float interval, const std::string& key) {
    schedule(callback, interval, REPEAT_FOREVER, 0, key);
}

void NodeServices::schedule(const std::function<void(float)>& callback, float interval, unsigned int repeat,
                            float delay, const std::string& key) {
    m_scheduler->schedule(callback, this, interval, repeat, delay, !m_running, key);
}

void NodeServices::scheduleOnce(const std::function<void(float)>& callback, float delay, const std::string& key) {
    schedule(callback, 0, 0, delay, key);
}

void NodeServices::unschedule(ScheduleSelector selector) {
    m_scheduler->unschedule(selector, this);
}

void NodeServices::unschedule(const std::string& key) {
    m_scheduler->unschedule(key, this);
}

void NodeServices::unscheduleAllCallbacks() {
    m_scheduler->unscheduleAllForTarget(this);
}

bool NodeServices::isScheduled(const std::string& key) const {
    return m_scheduler->isScheduled(key, const_cast<NodeServices*>(this)); // only a key there
}

} // namespace engine
