#pragma once

/// Ends the waits of one thread from others, also those on a socket. Stays set until it is cleared.
class WakeEvent {
public:
    WakeEvent();
    ~WakeEvent();
    WakeEvent(const WakeEvent&) = delete;
    WakeEvent& operator=(const WakeEvent&) = delete;

    void set();
    void clear();

    /// False when the time has passed without the event.
    bool wait(int milliseconds) const;
    /// Waits for the event or until `descriptor` is ready for `events` (see poll). True when the descriptor is.
    bool waitFor(int descriptor, short events, int milliseconds) const;

    /// Readable while the event is set.
    int getDescriptor() const { return m_descriptor; }

private:
    int m_descriptor;
};
