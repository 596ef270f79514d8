#pragma once

#include <glib.h>

namespace engine {

/// Ticks on the main context, at every n-th refresh of a display with 60 a second. The window's own frame clock won't
/// do: it stands still while the window is hidden, and runs at the rate of the real display.
///
/// While it rests, whatever else wakes the main context brings the next tick forward: input, a timer, another thread.
class TickSource {
public:
    TickSource();
    ~TickSource();
    TickSource(const TickSource&) = delete;
    TickSource& operator=(const TickSource&) = delete;

    /// `onTick` may start and stop the ticks itself.
    void start(int refreshesPerTick, void (*onTick)());
    void stop();
    /// For `onTick`: the next tick may come that many seconds late, unless something happens before.
    void restFor(float seconds) { m_rest = static_cast<gint64>(seconds * G_USEC_PER_SEC); }

private:
    static gboolean tick(gpointer self);
    static gboolean watch(GSource* source, gint* timeout);

    void scheduleNextTick();
    /// The first tick at or after the given time, which isn't in the past.
    gint64 findTick(gint64 time) const;

    GSource* m_source;
    GSource* m_watch; // never ready; sees each turn of the main context begin
    void (*m_onTick)() = nullptr;
    gint64 m_start = 0; // monotonic microseconds; ticks fall due at multiples of the period after it
    int m_refreshesPerTick = 1;
    gint64 m_rest = 0;        // microseconds, until the next tick is scheduled
    gint64 m_lastEvent = 0;   // monotonic microseconds
    bool m_isOwnTurn = false; // the context was busy with a tick
};

} // namespace engine
