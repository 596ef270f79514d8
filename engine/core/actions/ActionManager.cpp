#include "engine/core/actions/ActionManager.h"

#include "engine/core/Node.h"
#include "engine/core/actions/Action.h"

#include <algorithm>
#include <utility>

namespace engine {

ActionManager::ActionManager() = default;

ActionManager::~ActionManager() {
    while (!m_elements.empty())
        removeAllActionsFromTarget(m_elements.front().target);
}

void ActionManager::addAction(Action* action, Node* target, bool paused) {
    const auto [entry, isNew] = m_elementOfTarget.try_emplace(target);
    if (isNew)
        entry->second = m_elements.insert(m_elements.end(), ActionElement{target, {}, paused});
    entry->second->actions.pushBack(action);
    action->startWithTarget(target);
}

void ActionManager::removeAction(Action* action) {
    if (!action)
        return;
    const auto entry = m_elementOfTarget.find(action->getOriginalTarget());
    if (entry == m_elementOfTarget.end())
        return;
    if (const auto index = entry->second->actions.getIndex(action); index != Vector<Action*>::NPOS)
        removeActionAt(entry->second, index);
}

void ActionManager::removeAllActionsFromTarget(Node* target) {
    const auto entry = m_elementOfTarget.find(target);
    if (entry == m_elementOfTarget.end())
        return;
    const auto element = entry->second;
    // Released last: what dies with an action may call the manager again.
    const Vector<Action*> removed = std::move(element->actions);
    if (&*element == m_currentElement)
        m_currentAction = nullptr;
    else
        removeElement(element);
}

void ActionManager::removeActionAt(Elements::iterator element, std::size_t index) {
    const RefPtr<Action> removed = element->actions[index]; // released last, as above
    element->actions.erase(index);
    if (&*element == m_currentElement) {
        if (removed == m_currentAction)
            m_currentAction = nullptr;
        if (m_actionIndex >= static_cast<std::ptrdiff_t>(index))
            --m_actionIndex;
    } else if (element->actions.empty()) {
        removeElement(element);
    }
}

void ActionManager::removeElement(Elements::iterator element) {
    const RefPtr<Node> target = std::move(element->target);
    m_elementOfTarget.erase(target);
    m_elements.erase(element);
}

void ActionManager::setPaused(Node* target, bool paused) {
    if (const auto entry = m_elementOfTarget.find(target); entry != m_elementOfTarget.end())
        entry->second->paused = paused;
}

bool ActionManager::isActive() const {
    return std::any_of(m_elements.begin(), m_elements.end(),
                       [](const ActionElement& element) { return !element.paused; });
}

void ActionManager::update(float deltaTime) {
    for (auto element = m_elements.begin(); element != m_elements.end();) {
        m_currentElement = &*element;
        if (!element->paused)
            stepActions(element, deltaTime);
        if (!element->actions.empty()) {
            ++element;
            continue;
        }
        // The next element is looked up last: a dying node may take others out of the list.
        m_elementOfTarget.erase(element->target.get());
        element->target = nullptr;
        element = m_elements.erase(element);
    }
    m_currentElement = nullptr;
}

void ActionManager::stepActions(Elements::iterator element, float deltaTime) {
    for (m_actionIndex = 0; m_actionIndex < static_cast<std::ptrdiff_t>(element->actions.size()); ++m_actionIndex) {
        const RefPtr<Action> action = element->actions[m_actionIndex]; // may be removed by its own step
        m_currentAction = action;
        action->step(deltaTime);
        if (m_currentAction && action->isDone()) {
            action->stop();
            if (m_currentAction)
                removeActionAt(element, m_actionIndex);
        }
        m_currentAction = nullptr;
    }
}

} // namespace engine
