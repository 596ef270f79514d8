#pragma once

#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <atomic>
#include <cstddef>
#include <functional>
#include <limits>
#include <list>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

class Timer;

/// A member function that a timer calls with its interval in seconds.
using ScheduleSelector = void (Ref::*)(float);

/// Repeat count of a timer that never ends by itself.
inline constexpr unsigned int REPEAT_FOREVER = std::numeric_limits<unsigned int>::max() - 1;

/// Runs the timers, the per-frame updates and the functions that other threads hand to the main thread.
///
/// A target is any pointer that names the owner of scheduled work; the scheduler keeps no reference to it, so an owner
/// takes its work out (`unscheduleAllForTarget`) before it dies. Callbacks may add and remove work, their own included.
/// Main thread only, except `performOnMainThread`.
class Scheduler : public Ref {
public:
    /// Runs before every other per-frame update; kept for the engine's own services.
    static constexpr int PRIORITY_SYSTEM = std::numeric_limits<int>::min();

    Scheduler();
    ~Scheduler() override;

    /// Advances everything by `dt` seconds: updates by priority, then timers, then functions from other threads.
    void update(float dt);

    /// Calls `selector` on `target` every `interval` seconds (0: every frame), `repeat` + 1 times in all, the first
    /// time after `delay` seconds. If it is scheduled already, only its interval changes. `paused` counts for the
    /// target's first timer; later ones share its state.
    void schedule(ScheduleSelector selector, Ref* target, float interval, unsigned int repeat, float delay,
                  bool paused);
    void schedule(ScheduleSelector selector, Ref* target, float interval, bool paused);

    /// The same for a function, known by `key` within its target.
    void schedule(const std::function<void(float)>& callback, void* target, float interval, unsigned int repeat,
                  float delay, bool paused, const std::string& key);
    void schedule(const std::function<void(float)>& callback, void* target, float interval, bool paused,
                  const std::string& key);

    /// Calls `target->update(dt)` every frame, lower priorities first.
    template <typename T>
    void scheduleUpdate(T* target, int priority, bool paused) {
        schedulePerFrame([target](float dt) { target->update(dt); }, target, priority, paused);
    }

    /// A target has one per-frame update. During `update` a repeated call can't change its priority.
    void schedulePerFrame(const std::function<void(float)>& callback, void* target, int priority, bool paused);

    /// A timer that is removed by its own callback still makes the calls that are due in this frame.
    void unschedule(ScheduleSelector selector, Ref* target);
    void unschedule(const std::string& key, void* target);
    void unscheduleUpdate(void* target);

    /// Takes out all the work of `target`. No callback of it runs after this returns, so `target` may be destroyed.
    void unscheduleAllForTarget(void* target);

    /// Takes out all timers, and the per-frame updates from `minPriority` up.
    void unscheduleAllWithMinPriority(int minPriority);
    void unscheduleAll();

    bool isScheduled(const std::string& key, void* target) const;

    /// A paused target's work keeps its state; no time passes for it.
    void pauseTarget(void* target);
    void resumeTarget(void* target);

    /// Seconds until a timer has to be called, or `most` if that is earlier. Timers that fall due shortly before others
    /// wait for them. Per-frame work doesn't count.
    float getTimeToNextCall(float most) const;

    /// Any thread. The function runs at the end of a later `update`, in the order of the calls.
    void performOnMainThread(const std::function<void()>& function);

private:
    struct TargetTimers {
        void* target = nullptr;
        std::vector<RefPtr<Timer>> timers;
        std::ptrdiff_t timerIndex = 0; // of the timer being run; moves when an earlier one is removed
        bool paused = false;
    };

    struct UpdateEntry {
        std::function<void(float)> callback;
        void* target = nullptr;
        int priority = 0;
        bool paused = false;
        bool markedForDeletion = false;
    };

    using TimerList = std::list<TargetTimers>;
    using UpdateList = std::list<UpdateEntry>;

    /// Makes the record if there is none; only then does `paused` count.
    TargetTimers& timersFor(void* target, bool paused);
    void removeTimer(void* target, const std::function<bool(const Timer&)>& matches);
    void removeRecord(TimerList::iterator record);
    void setPaused(void* target, bool paused);
    void removeUpdateEntry(UpdateList::iterator entry);
    UpdateList& updateListFor(int priority);
    void runUpdates(float dt);
    void runTimers(float dt);
    void removeMarkedUpdates();
    void runFunctions();

    // Ordered by the first schedule call; the map finds a record by its target.
    TimerList m_timers;
    std::unordered_map<void*, TimerList::iterator> m_timersByTarget;

    // Each ordered by priority, then by the time of registration.
    UpdateList m_updatesNegative;
    UpdateList m_updatesZero;
    UpdateList m_updatesPositive;
    std::unordered_map<void*, UpdateList::iterator> m_updatesByTarget;

    TargetTimers* m_currentTarget = nullptr;
    Timer* m_currentTimer = nullptr;
    bool m_updating = false;      // updates are only marked for deletion meanwhile
    bool m_updatesMarked = false; // some are

    std::mutex m_functionsMutex;
    std::vector<std::function<void()>> m_functions; // guarded by m_functionsMutex
    std::atomic<bool> m_functionsPending = false;   // lets frames without such work go without the lock
};

} // namespace engine
