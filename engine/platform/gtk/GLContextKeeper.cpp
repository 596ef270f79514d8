#include "engine/platform/gtk/GLContextKeeper.h"

namespace engine {

GLContextKeeper::GLContextKeeper() : m_context(gdk_gl_context_get_current()) {
    if (m_context)
        g_object_ref(m_context);
}

GLContextKeeper::~GLContextKeeper() {
    if (!m_context)
        return;
    GdkSurface* surface = gdk_gl_context_get_surface(m_context); // some have none
    if (!surface || !gdk_surface_is_destroyed(surface)) {
        gdk_gl_context_clear_current(); // GDK would do nothing for one that it takes for current
        gdk_gl_context_make_current(m_context);
    }
    g_object_unref(m_context);
}

} // namespace engine
