#include "engine/core/Scheduler.h"

#include "engine/core/Timer.h"
#include "engine/platform/Host.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace engine {

Scheduler::Scheduler() = default;

Scheduler::~Scheduler() {
    unscheduleAll();
}

void Scheduler::update(float dt) {
    m_updating = true;
    runUpdates(dt);
    runTimers(dt);
    removeMarkedUpdates();
    m_updating = false;
    runFunctions();
}

void Scheduler::runUpdates(float dt) {
    for (UpdateList* list : {&m_updatesNegative, &m_updatesZero, &m_updatesPositive}) {
        for (auto next = list->begin(); next != list->end();) {
            UpdateEntry& entry = *next++;
            if (!entry.paused && !entry.markedForDeletion)
                entry.callback(dt);
        }
    }
}

void Scheduler::runTimers(float dt) {
    for (auto record = m_timers.begin(); record != m_timers.end();) {
        m_currentTarget = &*record;
        if (!record->paused) {
            for (record->timerIndex = 0; record->timerIndex < std::ssize(record->timers); ++record->timerIndex) {
                const RefPtr<Timer> timer = record->timers[record->timerIndex]; // may be removed by its own callback
                m_currentTimer = timer.get();
                timer->update(dt);
                m_currentTimer = nullptr;
                if (timer->hasFinished()) // its callback may have put another in its place
                    removeTimer(record->target, [&timer](const Timer& other) { return &other == timer.get(); });
            }
        }
        m_currentTarget = nullptr;

        const auto finished = record++;
        if (finished->timers.empty())
            removeRecord(finished);
    }
}

void Scheduler::removeMarkedUpdates() {
    if (!std::exchange(m_updatesMarked, false))
        return;
    for (UpdateList* list : {&m_updatesNegative, &m_updatesZero, &m_updatesPositive}) {
        for (auto next = list->begin(); next != list->end();) {
            const auto entry = next++;
            if (entry->markedForDeletion)
                removeUpdateEntry(entry);
        }
    }
}

void Scheduler::runFunctions() {
    if (!m_functionsPending)
        return;
    std::vector<std::function<void()>> functions;
    {
        std::lock_guard lock(m_functionsMutex);
        functions.swap(m_functions);
        m_functionsPending = false;
    }
    for (const auto& function : functions)
        function();
}

void Scheduler::performOnMainThread(const std::function<void()>& function) {
    {
        std::lock_guard lock(m_functionsMutex);
        m_functions.push_back(function);
        m_functionsPending = true;
    }
    Host::wake();
}

float Scheduler::getTimeToNextCall(float most) const {
    if (m_functionsPending)
        return 0;
    for (const TargetTimers& record : m_timers) {
        if (!record.paused)
            for (const auto& timer : record.timers)
                most = std::min(most, timer->getPatience());
    }
    return most;
}

void Scheduler::schedule(ScheduleSelector selector, Ref* target, float interval, unsigned int repeat, float delay,
                         bool paused) {
    TargetTimers& record = timersFor(target, paused);
    for (const auto& timer : record.timers) {
        if (timer->hasSelector(selector)) {
            timer->setInterval(interval);
            return;
        }
    }
    record.timers.push_back(makeRef<TimerTargetSelector>(selector, target, interval, repeat, delay));
}

void Scheduler::schedule(ScheduleSelector selector, Ref* target, float interval, bool paused) {
    schedule(selector, target, interval, REPEAT_FOREVER, 0, paused);
}

void Scheduler::schedule(const std::function<void(float)>& callback, void* target, float interval, unsigned int repeat,
                         float delay, bool paused, const std::string& key) {
    TargetTimers& record = timersFor(target, paused);
    for (const auto& timer : record.timers) {
        if (timer->hasKey(key)) {
            timer->setInterval(interval);
            return;
        }
    }
    record.timers.push_back(makeRef<TimerTargetCallback>(callback, key, interval, repeat, delay));
}

void Scheduler::schedule(const std::function<void(float)>& callback, void* target, float interval, bool paused,
                         const std::string& key) {
    schedule(callback, target, interval, REPEAT_FOREVER, 0, paused, key);
}

Scheduler::TargetTimers& Scheduler::timersFor(void* target, bool paused) {
    if (const auto found = m_timersByTarget.find(target); found != m_timersByTarget.end())
        return *found->second;
    TargetTimers& record = m_timers.emplace_back();
    record.target = target;
    record.paused = paused;
    m_timersByTarget.emplace(target, std::prev(m_timers.end()));
    return record;
}

void Scheduler::schedulePerFrame(const std::function<void(float)>& callback, void* target, int priority, bool paused) {
    if (const auto found = m_updatesByTarget.find(target); found != m_updatesByTarget.end()) {
        UpdateEntry& entry = *found->second;
        if (m_updating || entry.priority == priority) {
            entry.markedForDeletion = false;
            entry.paused = paused;
            return;
        }
        removeUpdateEntry(found->second);
    }
    UpdateList& list = updateListFor(priority);
    const auto after = std::find_if(list.begin(), list.end(),
                                    [priority](const UpdateEntry& entry) { return entry.priority > priority; });
    const auto entry = list.insert(after, UpdateEntry{callback, target, priority, paused, false});
    m_updatesByTarget.emplace(target, entry);
}

void Scheduler::unschedule(ScheduleSelector selector, Ref* target) {
    if (target && selector)
        removeTimer(target, [selector](const Timer& timer) { return timer.hasSelector(selector); });
}

void Scheduler::unschedule(const std::string& key, void* target) {
    if (target && !key.empty())
        removeTimer(target, [&key](const Timer& timer) { return timer.hasKey(key); });
}

void Scheduler::removeTimer(void* target, const std::function<bool(const Timer&)>& matches) {
    const auto found = m_timersByTarget.find(target);
    if (found == m_timersByTarget.end())
        return;
    const auto record = found->second;
    const auto position = std::find_if(record->timers.begin(), record->timers.end(),
                                       [&matches](const RefPtr<Timer>& timer) { return matches(*timer); });
    if (position == record->timers.end())
        return;
    // Dies last: what its callback holds may call the scheduler again when it is destroyed.
    const RefPtr<Timer> removed = std::move(*position);
    if (record->timerIndex >= position - record->timers.begin())
        --record->timerIndex; // the running loop must not skip the next timer
    record->timers.erase(position);
    if (record->timers.empty() && &*record != m_currentTarget)
        removeRecord(record);
}

void Scheduler::removeRecord(TimerList::iterator record) {
    m_timersByTarget.erase(record->target);
    m_timers.erase(record);
}

void Scheduler::unscheduleUpdate(void* target) {
    const auto found = m_updatesByTarget.find(target);
    if (found == m_updatesByTarget.end())
        return;
    if (m_updating) {
        found->second->markedForDeletion = true;
        m_updatesMarked = true;
        return;
    }
    removeUpdateEntry(found->second);
}

void Scheduler::removeUpdateEntry(UpdateList::iterator entry) {
    m_updatesByTarget.erase(entry->target);
    updateListFor(entry->priority).erase(entry);
}

Scheduler::UpdateList& Scheduler::updateListFor(int priority) {
    if (priority == 0)
        return m_updatesZero;
    return priority < 0 ? m_updatesNegative : m_updatesPositive;
}

void Scheduler::unscheduleAllForTarget(void* target) {
    std::vector<RefPtr<Timer>> removed; // dies last, as in removeTimer
    if (const auto found = m_timersByTarget.find(target); found != m_timersByTarget.end()) {
        const auto record = found->second;
        removed.swap(record->timers);
        if (&*record != m_currentTarget) {
            removeRecord(record);
        } else if (m_currentTimer) {
            // Also when this timer was unscheduled just before: its target may be gone when its callback returns.
            m_currentTimer->stop();
        }
    }
    unscheduleUpdate(target);
}

void Scheduler::unscheduleAllWithMinPriority(int minPriority) {
    // Gathered first: what dies on the way may unschedule itself.
    std::vector<void*> targets;
    for (const TargetTimers& record : m_timers)
        targets.push_back(record.target);
    for (void* target : targets)
        unscheduleAllForTarget(target);

    targets.clear();
    for (UpdateList* list : {&m_updatesNegative, &m_updatesZero, &m_updatesPositive}) {
        for (const UpdateEntry& entry : *list)
            if (entry.priority >= minPriority)
                targets.push_back(entry.target);
    }
    for (void* target : targets)
        unscheduleUpdate(target);
}

void Scheduler::unscheduleAll() {
    unscheduleAllWithMinPriority(PRIORITY_SYSTEM);
}

bool Scheduler::isScheduled(const std::string& key, void* target) const {
    const auto found = m_timersByTarget.find(target);
    return found != m_timersByTarget.end() &&
           std::any_of(found->second->timers.begin(), found->second->timers.end(),
                       [&key](const RefPtr<Timer>& timer) { return timer->hasKey(key); });
}

void Scheduler::pauseTarget(void* target) {
    setPaused(target, true);
}

void Scheduler::resumeTarget(void* target) {
    setPaused(target, false);
}

void Scheduler::setPaused(void* target, bool paused) {
    if (const auto found = m_timersByTarget.find(target); found != m_timersByTarget.end())
        found->second->paused = paused;
    if (const auto found = m_updatesByTarget.find(target); found != m_updatesByTarget.end())
        found->second->paused = paused;
}

} // namespace engine
