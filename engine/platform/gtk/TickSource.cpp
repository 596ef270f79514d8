#include "engine/platform/gtk/TickSource.h"

#include <gdk/gdk.h>

#include <utility>

namespace engine {

namespace {

// Behind GTK's drawing, which would never get its turn while the engine's frames take longer than a refresh.
constexpr int PRIORITY = GDK_PRIORITY_REDRAW + 1;
// Before all others: once a source is ready, the context doesn't ask those behind it.
constexpr int WATCH_PRIORITY = G_MININT;

// What an event sets off may take some frames to show.
constexpr gint64 WAKEFUL_TIME = G_USEC_PER_SEC / 10;

GSourceFuncs s_functions = {
    nullptr, nullptr, [](GSource*, GSourceFunc callback, gpointer data) { return callback(data); },
    nullptr, nullptr, nullptr,
};

struct Watch {
    GSource source;
    TickSource* ticks;
};

} // namespace

TickSource::TickSource() : m_source(g_source_new(&s_functions, sizeof(GSource))) {
    static GSourceFuncs watchFunctions = {watch, nullptr, nullptr, nullptr, nullptr, nullptr};
    m_watch = g_source_new(&watchFunctions, sizeof(Watch));
    reinterpret_cast<Watch*>(m_watch)->ticks = this;
    g_source_set_priority(m_watch, WATCH_PRIORITY);
    g_source_attach(m_watch, nullptr);
    g_source_set_priority(m_source, PRIORITY);
    g_source_set_callback(m_source, tick, this, nullptr);
    g_source_attach(m_source, nullptr);
}

TickSource::~TickSource() {
    g_source_destroy(m_watch);
    g_source_unref(m_watch);
    g_source_destroy(m_source);
    g_source_unref(m_source);
}

void TickSource::start(int refreshesPerTick, void (*onTick)()) {
    m_onTick = onTick;
    m_refreshesPerTick = refreshesPerTick;
    m_start = g_get_monotonic_time();
    scheduleNextTick();
}

void TickSource::stop() {
    m_onTick = nullptr;
    g_source_set_ready_time(m_source, -1);
}

gboolean TickSource::tick(gpointer data) {
    auto* self = static_cast<TickSource*>(data);
    self->m_isOwnTurn = true;
    self->m_rest = 0;
    self->m_onTick();
    if (self->m_onTick)
        self->scheduleNextTick();
    return G_SOURCE_CONTINUE;
}

gboolean TickSource::watch(GSource* source, gint* timeout) {
    *timeout = -1;
    TickSource& self = *reinterpret_cast<Watch*>(source)->ticks;
    if (std::exchange(self.m_isOwnTurn, false) || !self.m_onTick)
        return false;
    self.m_lastEvent = g_get_monotonic_time();
    const gint64 next = self.findTick(self.m_lastEvent);
    if (next < g_source_get_ready_time(self.m_source))
        g_source_set_ready_time(self.m_source, next);
    return false;
}

void TickSource::scheduleNextTick() {
    const gint64 now = g_get_monotonic_time();
    const bool rests = now - m_lastEvent > WAKEFUL_TIME;
    g_source_set_ready_time(m_source, findTick(now + (rests ? m_rest : 0)));
}

gint64 TickSource::findTick(gint64 time) const {
    // Counted from the start, so that rounding doesn't add up; ticks that were missed are left out.
    const gint64 refreshes = (time - m_start) * 60 / G_USEC_PER_SEC;
    const gint64 next = (refreshes / m_refreshesPerTick + 1) * m_refreshesPerTick;
    return m_start + (next * G_USEC_PER_SEC + 59) / 60;
}

} // namespace engine
