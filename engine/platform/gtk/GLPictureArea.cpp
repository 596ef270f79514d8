#include "engine/platform/gtk/GLPictureArea.h"

#include "engine/platform/SurfaceRenderer.h"

namespace engine {

GLPictureArea::GLPictureArea(std::function<void()> onShown)
    : PictureArea(gtk_gl_area_new(), std::move(onShown)),
      m_area(GTK_GL_AREA(g_object_ref(getWidget()))) {
    gtk_gl_area_set_use_es(m_area, true);
    gtk_gl_area_set_required_version(m_area, 3, 0);
    gtk_gl_area_set_auto_render(m_area, false); // it repeats the last picture until there is a new one
    g_signal_connect(m_area, "render", G_CALLBACK(+[](GtkGLArea*, GdkGLContext*, gpointer self) -> gboolean {
                         static_cast<GLPictureArea*>(self)->draw();
                         return true;
                     }),
                     this);
}

GLPictureArea::~GLPictureArea() {
    g_signal_handlers_disconnect_by_data(m_area, this);
    g_object_unref(m_area);
}

void GLPictureArea::makeContextCurrent() {
    gtk_gl_area_make_current(m_area);
}

void GLPictureArea::show(SurfaceRenderer& renderer, const PixelBox& /*changed*/) {
    m_renderer = &renderer;
    gtk_gl_area_queue_render(m_area);
}

void GLPictureArea::draw() {
    const int scale = gtk_widget_get_scale_factor(getWidget());
    m_renderer->drawToScreen(gtk_widget_get_width(getWidget()) * scale, gtk_widget_get_height(getWidget()) * scale);
    reportShown();
}

} // namespace engine
