#pragma once

#include <chrono>
#include <mutex>
#include <optional>

/// Makes events of what single pictures show. Any thread.
class MotionAlarm {
public:
    using Time = std::chrono::steady_clock::time_point;

    // Both end an event, and the next still picture arms it again.
    void turnOn() { turn(true); }
    void turnOff() { turn(false); }
    bool isOn() const;
    /// How long an event lasts at least.
    void setDelayTime(int seconds);

    /// Whether people have to be looked for: something moves, and the user wants to know of people only.
    bool wantsPeople(Time now) const;
    void foundPeople(Time now);
    void follow(bool isMoving, Time now);

private:
    enum class State { BEGINNING, ARMED, EVENT };

    void turn(bool isOn);
    bool isSoonAfterEvent(Time now) const;
    void begin(Time now);

    mutable std::mutex m_mutex; // guards all that follows
    bool m_isOn = false;
    State m_state = State::BEGINNING;
    bool m_seeksPeople = false;
    std::chrono::seconds m_delay{3};
    std::optional<Time> m_lastEvent; // its beginning
};
