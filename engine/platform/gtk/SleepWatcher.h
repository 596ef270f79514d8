#pragma once

#include <gio/gio.h>

namespace engine {

/// Tells when the machine goes to sleep and when it has woken up. Where no login service runs, it never does.
class SleepWatcher {
public:
    /// The machine waits, for a moment, until `onSleep` has returned.
    SleepWatcher(void (*onSleep)(), void (*onWake)());
    ~SleepWatcher();
    SleepWatcher(const SleepWatcher&) = delete;
    SleepWatcher& operator=(const SleepWatcher&) = delete;

private:
    /// Asks that the next sleep wait for us.
    void delaySleep();
    void handleSignal(bool sleeps);
    void letSleep();

    void (*m_onSleep)();
    void (*m_onWake)();
    GDBusConnection* m_bus;
    GCancellable* m_cancellable;
    guint m_subscription = 0;
    int m_delay = -1; // the sleep waits while this descriptor is open
};

} // namespace engine
