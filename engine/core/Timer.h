#pragma once

#include "engine/core/Scheduler.h"

#include <functional>
#include <string>

namespace engine {

/// Counts the time of one scheduled callback. The scheduler makes and steps it.
class Timer : public Ref {
public:
    /// Advances by `dt` seconds; calls back once for each interval that has passed. The first step only starts the
    /// clock.
    void update(float dt);

    /// Seconds that the next step may take. A little more than until the next call, so that several timers can share a
    /// step.
    float getPatience() const;

    void setInterval(float seconds) { m_interval = seconds; }

    virtual bool hasSelector(ScheduleSelector selector) const { return false; }
    virtual bool hasKey(const std::string& key) const { return false; }

    /// Ends the running step: nothing is called after this, whatever time is left.
    void stop() { m_stopped = true; }
    /// True after the last of its calls.
    bool hasFinished() const { return m_finished; }

protected:
    Timer(float interval, unsigned int repeat, float delay);

    virtual void trigger(float dt) = 0;

private:
    /// Calls back for `seconds` of the elapsed time. False when no further call may follow.
    bool consume(float seconds);

    float m_elapsed = -1; // -1 until the first step
    float m_interval;
    float m_delay; // 0 once it has passed
    unsigned int m_repeat;
    unsigned int m_timesExecuted = 0;
    bool m_stopped = false;
    bool m_finished = false;
};

/// Calls a member function of its target.
class TimerTargetSelector : public Timer {
public:
    TimerTargetSelector(ScheduleSelector selector, Ref* target, float interval, unsigned int repeat, float delay);

    bool hasSelector(ScheduleSelector selector) const override { return m_selector == selector; }

protected:
    void trigger(float dt) override;

private:
    Ref* m_target;
    ScheduleSelector m_selector;
};

/// Calls a function that is known by a key.
class TimerTargetCallback : public Timer {
public:
    TimerTargetCallback(const std::function<void(float)>& callback, const std::string& key, float interval,
                        unsigned int repeat, float delay);

    bool hasKey(const std::string& key) const override { return m_key == key; }

protected:
    void trigger(float dt) override;

private:
    std::function<void(float)> m_callback;
    std::string m_key;
};

} // namespace engine
