#include "engine/platform/gtk/TickSource.h"

#include <gdk/gdk.h>

namespace engine {

namespace {

// Behind GTK's drawing, which would never get its turn while the engine's frames take longer than a refresh.
constexpr int PRIORITY = GDK_PRIORITY_REDRAW + 1;

GSourceFuncs s_functions = {
    nullptr, nullptr, [](GSource*, GSourceFunc callback, gpointer data) { return callback(data); },
    nullptr, nullptr, nullptr,
};

} // namespace

TickSource::TickSource() : m_source(g_source_new(&s_functions, sizeof(GSource))) {
    g_source_set_priority(m_source, PRIORITY);
    g_source_set_callback(m_source, tick, this, nullptr);
    g_source_attach(m_source, nullptr);
}

TickSource::~TickSource() {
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
    self->m_onTick();
    if (self->m_onTick)
        self->scheduleNextTick();
    return G_SOURCE_CONTINUE;
}

void TickSource::scheduleNextTick() {
    // Counted from the start, so that rounding doesn't add up; ticks that were missed are left out.
    const gint64 refreshes = (g_get_monotonic_time() - m_start) * 60 / G_USEC_PER_SEC;
    const gint64 next = (refreshes / m_refreshesPerTick + 1) * m_refreshesPerTick;
    g_source_set_ready_time(m_source, m_start + (next * G_USEC_PER_SEC + 59) / 60);
}

} // namespace engine
