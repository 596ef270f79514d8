#pragma once

#include <optional>

/// Puts together what a notification sensor reports in pieces: a type and a level of its alarm, and, where both are 0,
/// a notification. Main thread only.
class ZWaveNotificationTracker {
public:
    struct Alarm {
        bool isNotification = false; // else `value` is the level
        unsigned type = 0;           // of the notification
        unsigned value = 0;
    };

    /// From index 3 on, the index also tells the type of the notification. Gives what is complete now.
    std::optional<Alarm> take(int index, unsigned value);

    /// After a change the next one needs a type and a level of its own.
    void startAnew() { m_hasType = m_hasLevel = false; }

private:
    bool m_hasType = false;
    bool m_hasLevel = false;
    unsigned m_type = 0;
    unsigned m_level = 0;
};
