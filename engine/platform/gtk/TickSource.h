#pragma once

#include <glib.h>

namespace engine {

/// Ticks on the main context, at every n-th refresh of a display with 60 a second. The window's own frame clock won't
/// do: it stands still while the window is hidden, and runs at the rate of the real display.
class TickSource {
public:
    TickSource();
    ~TickSource();
    TickSource(const TickSource&) = delete;
    TickSource& operator=(const TickSource&) = delete;

    /// `onTick` may start and stop the ticks itself.
    void start(int refreshesPerTick, void (*onTick)());
    void stop();

private:
    static gboolean tick(gpointer self);

    void scheduleNextTick();

    GSource* m_source;
    void (*m_onTick)() = nullptr;
    gint64 m_start = 0; // monotonic microseconds; ticks fall due at multiples of the period after it
    int m_refreshesPerTick = 1;
};

} // namespace engine
