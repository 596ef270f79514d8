#include "engine/core/actions/Sequence.h"

#include "engine/core/Geometry.h"
#include "engine/core/actions/ExtraAction.h"

namespace engine {

Sequence* Sequence::createFromList(std::initializer_list<FiniteTimeAction*> actions) {
    FiniteTimeAction* const first = *actions.begin();
    if (!first)
        return nullptr;
    Sequence* sequence = nullptr;
    for (auto next = actions.begin() + 1; next != actions.end() && *next; ++next)
        sequence = createWithTwoActions(sequence ? sequence : first, *next);
    return sequence ? sequence : createWithTwoActions(first, ExtraAction::create());
}

Sequence* Sequence::createWithTwoActions(FiniteTimeAction* first, FiniteTimeAction* second) {
    auto sequence = RefPtr<Sequence>::adopt(new Sequence);
    return sequence->initWithTwoActions(first, second) ? sequence.autorelease() : nullptr;
}

bool Sequence::initWithTwoActions(FiniteTimeAction* first, FiniteTimeAction* second) {
    if (!first || !second)
        return false;
    m_actions[0] = first;
    m_actions[1] = second;
    const float duration = first->getDuration() + second->getDuration();
    m_duration = duration == 0 ? FLOAT_EPSILON : duration;
    return true;
}

Sequence* Sequence::clone() const {
    return createWithTwoActions(m_actions[0]->clone(), m_actions[1]->clone());
}

Sequence* Sequence::reverse() const {
    return createWithTwoActions(m_actions[1]->reverse(), m_actions[0]->reverse());
}

void Sequence::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_split = m_actions[0]->getDuration() / m_duration;
    m_last = NONE;
}

void Sequence::stop() {
    if (m_last != NONE)
        m_actions[m_last]->stop();
    ActionInterval::stop();
}

void Sequence::update(float progress) {
    int found;
    float innerProgress;
    if (progress < m_split) {
        found = 0;
        innerProgress = progress / m_split;
        if (m_last == 1) { // the time runs backwards
            m_actions[1]->update(0);
            m_actions[1]->stop();
        }
    } else {
        found = 1;
        innerProgress = m_split == 1 ? 1 : (progress - m_split) / (1 - m_split);
        if (m_last == NONE) // one frame went over the whole first action
            m_actions[0]->startWithTarget(m_target);
        if (m_last != 1) {
            m_actions[0]->update(1);
            m_actions[0]->stop();
        }
    }

    if (found == m_last && m_actions[found]->isDone())
        return; // an instant action has had its one call
    if (found != m_last)
        m_actions[found]->startWithTarget(m_target);
    m_actions[found]->update(innerProgress);
    m_last = found;
}

} // namespace engine
