#include "engine/core/Timer.h"

#include <algorithm>
#include <limits>

namespace engine {

namespace {
constexpr float LONGEST_DELAY = 0.05f; // seconds that a call may come late
}

Timer::Timer(float interval, unsigned int repeat, float delay)
    : m_interval(interval),
      m_delay(delay),
      m_repeat(repeat) {}

void Timer::update(float dt) {
    if (m_elapsed == -1) {
        m_elapsed = 0;
        return;
    }
    m_elapsed += dt;

    if (m_delay > 0) {
        if (m_elapsed < m_delay)
            return;
        const float delay = m_delay;
        m_delay = 0;
        if (!consume(delay))
            return;
    }

    const float step = m_interval > 0 ? m_interval : m_elapsed;
    while (m_elapsed >= step) {
        const float before = m_elapsed;
        // A tiny interval may be lost in the rounding; the loop would never end.
        if (!consume(step) || m_elapsed <= 0 || m_elapsed >= before)
            return;
    }
}

float Timer::getPatience() const {
    if (m_elapsed == -1)
        return 0;
    const float period = m_delay > 0 ? m_delay : m_interval;
    if (period <= 0) // called in each frame, whenever that is
        return std::numeric_limits<float>::max();
    return std::max(0.0f, period - m_elapsed + std::min(period / 2, LONGEST_DELAY));
}

bool Timer::consume(float seconds) {
    trigger(seconds);
    if (m_stopped)
        return false;
    m_elapsed -= seconds;
    ++m_timesExecuted;
    if (m_repeat != REPEAT_FOREVER && m_timesExecuted > m_repeat) {
        m_finished = true;
        return false;
    }
    return true;
}

TimerTargetSelector::TimerTargetSelector(ScheduleSelector selector, Ref* target, float interval, unsigned int repeat,
                                         float delay)
    : Timer(interval, repeat, delay),
      m_target(target),
      m_selector(selector) {}

void TimerTargetSelector::trigger(float dt) {
    if (m_target && m_selector)
        (m_target->*m_selector)(dt);
}

TimerTargetCallback::TimerTargetCallback(const std::function<void(float)>& callback, const std::string& key,
                                         float interval, unsigned int repeat, float delay)
    : Timer(interval, repeat, delay),
      m_callback(callback),
      m_key(key) {}

void TimerTargetCallback::trigger(float dt) {
    if (m_callback)
        m_callback(dt);
}

} // namespace engine
