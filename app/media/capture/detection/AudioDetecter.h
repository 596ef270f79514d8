#pragma once

#include <chrono>
#include <functional>
#include <mutex>
#include <optional>

/// Raises an alarm when it gets much louder than it usually is. Levels are whole decibels, 0 for the loudest. Any
/// thread.
class AudioDetecter {
public:
    using Clock = std::function<std::chrono::steady_clock::time_point()>;

    explicit AudioDetecter(Clock clock = std::chrono::steady_clock::now) : m_clock(std::move(clock)) {}

    /// The level of the latest sound.
    void process(int level);

    /// From 0 to 10.
    void setSensitivity(int sensitivity);
    void setSensitivityRatio(int ratio);
    void setDelayTime(int seconds);
    // Both end an alarm.
    void turnOn() { turn(true); }
    void turnOff() { turn(false); }

private:
    enum class State { LEARNING, ARMED, ALARM };

    void turn(bool isOn);
    void learn(int level);
    void follow(int level);
    int getThreshold() const { return m_baseline + m_distance * m_ratio + 10; }

    const Clock m_clock;
    std::mutex m_mutex; // guards all that follows
    bool m_isOn = true;
    int m_distance = 5; // the less, the sooner an alarm
    int m_ratio = 10;
    std::chrono::seconds m_delay{5};
    State m_state = State::LEARNING;
    int m_learned = 0;  // levels
    int m_sum = 0;      // of them
    int m_baseline = 0; // how loud it usually is
    std::chrono::steady_clock::time_point m_lastMinimum;
    std::optional<std::chrono::steady_clock::time_point> m_lastAlarm;
};
