#pragma once

#include <atomic>
#include <chrono>
#include <limits>

using PlayerSeconds = std::chrono::duration<double>;
using PlayerTime = std::chrono::time_point<std::chrono::steady_clock, PlayerSeconds>;

inline PlayerTime playerNow() {
    return std::chrono::steady_clock::now();
}

/// Tells the position in the stream that the picture on the screen stands for. It goes on by itself between pictures.
/// Any thread.
class PlayerClock {
public:
    void set(double position, PlayerTime now) { m_lead = position - now.time_since_epoch().count(); }
    /// NaN before the first picture.
    double getPosition(PlayerTime now) const { return m_lead + now.time_since_epoch().count(); }
    /// When the position was or will be reached; likewise.
    PlayerTime getTime(double position) const { return PlayerTime(PlayerSeconds(position - m_lead)); }

private:
    std::atomic<double> m_lead = std::numeric_limits<double>::quiet_NaN(); // of the position before the machine's clock
};
