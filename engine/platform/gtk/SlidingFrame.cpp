#include "engine/platform/gtk/SlidingFrame.h"

#ifdef GDK_WINDOWING_X11
#include <gdk/x11/gdkx.h>
#endif

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr const char* SELF = "sliding-frame"; // GTK's layout functions know only the widget

const SlidingFrame* selfOf(GtkWidget* widget) {
    return static_cast<SlidingFrame*>(g_object_get_data(G_OBJECT(widget), SELF));
}

/// An X server may run without a window manager, and then nobody hears the wish for the whole screen.
bool canManageWindows([[maybe_unused]] GdkDisplay* display) {
#ifdef GDK_WINDOWING_X11
    if (GDK_IS_X11_DISPLAY(display))
        return gdk_x11_screen_supports_net_wm_hint(gdk_x11_display_get_screen(display),
                                                   g_intern_static_string("_NET_WM_STATE_FULLSCREEN"));
#endif
    return true;
}

} // namespace

SlidingFrame::SlidingFrame(GtkWindow* window, const Size& wantedSize)
    : m_window(window),
      m_widget(gtk_box_new(GTK_ORIENTATION_VERTICAL, 0)),
      m_size(wantedSize) {
    g_object_set_data(G_OBJECT(m_widget), SELF, this);
    gtk_widget_set_layout_manager(m_widget, gtk_custom_layout_new(nullptr, measure, allocate));
    gtk_widget_set_overflow(m_widget, GTK_OVERFLOW_HIDDEN);
    GtkCssProvider* style = gtk_css_provider_new();
    gtk_css_provider_load_from_data(style, "box { background: black; }", -1); // beside the child
    gtk_style_context_add_provider(gtk_widget_get_style_context(m_widget), GTK_STYLE_PROVIDER(style),
                                   GTK_STYLE_PROVIDER_PRIORITY_APPLICATION);
    g_object_unref(style);
    gtk_window_set_child(window, m_widget);
}

SlidingFrame::~SlidingFrame() {
    if (m_frameCallback)
        gtk_widget_remove_tick_callback(m_widget, m_frameCallback);
    gtk_window_set_child(m_window, nullptr);
}

Size SlidingFrame::getSize() const {
    const Size size(static_cast<float>(gtk_widget_get_width(m_widget)),
                    static_cast<float>(gtk_widget_get_height(m_widget)));
    return !m_child && size.width > size.height ? m_size : size;
}

void SlidingFrame::setChild(GtkWidget* child) {
    m_size = getSize();
    m_child = child;
    gtk_box_append(GTK_BOX(m_widget), child);
}

void SlidingFrame::setSideways(bool sideways) {
    if (m_isSideways == sideways)
        return;
    m_isSideways = sideways;
    m_hasLeftFullScreen = false;
    if (sideways)
        m_wasFullScreen = isFullScreen();
    if (!m_wasFullScreen)
        setFullScreen(sideways);
    gtk_widget_queue_allocate(m_widget);
}

void SlidingFrame::toggleFullScreen() {
    m_hasLeftFullScreen = isFullScreen();
    setFullScreen(!m_hasLeftFullScreen);
    gtk_widget_queue_allocate(m_widget);
}

bool SlidingFrame::isFullScreen() const {
    return m_windowedSize || gtk_window_is_fullscreen(m_window);
}

void SlidingFrame::setFullScreen(bool fullScreen) {
    GdkSurface* surface = gtk_native_get_surface(GTK_NATIVE(m_window));
    if (canManageWindows(gdk_surface_get_display(surface))) {
        if (fullScreen)
            gtk_window_fullscreen(m_window);
        else
            gtk_window_unfullscreen(m_window);
    } else if (fullScreen) {
        GdkRectangle screen;
        gdk_monitor_get_geometry(gdk_display_get_monitor_at_surface(gdk_surface_get_display(surface), surface),
                                 &screen);
        m_windowedSize = Size(static_cast<float>(gtk_widget_get_width(GTK_WIDGET(m_window))),
                              static_cast<float>(gtk_widget_get_height(GTK_WIDGET(m_window))));
        gtk_window_set_default_size(m_window, screen.width, screen.height);
    } else if (m_windowedSize) {
        gtk_window_set_default_size(m_window, static_cast<int>(m_windowedSize->width),
                                    static_cast<int>(m_windowedSize->height));
        m_windowedSize.reset();
    }
}

void SlidingFrame::measure(GtkWidget* widget, GtkOrientation orientation, int, int* minimum, int* natural,
                           int* minimumBaseline, int* naturalBaseline) {
    const Size& size = selfOf(widget)->m_size;
    *minimum = 1;
    *natural = static_cast<int>(orientation == GTK_ORIENTATION_HORIZONTAL ? size.width : size.height);
    *minimumBaseline = *naturalBaseline = -1;
}

void SlidingFrame::allocate(GtkWidget* widget, int, int, int) {
    const SlidingFrame* self = selfOf(widget);
    if (self->m_child)
        self->layOut();
}

bool SlidingFrame::isTurned() const {
    const Size frame = getSize();
    return m_isSideways && (frame.width > frame.height || m_hasLeftFullScreen);
}

SlidingFrame::Area SlidingFrame::getShownArea() const {
    const Size frame = getSize();
    const Size shown = isTurned() ? Size(m_size.height, m_size.width) : m_size;
    const float scale = std::min(frame.width / shown.width, frame.height / shown.height);
    const auto toWhole = [scale](float length) { return std::max(static_cast<int>(std::lround(length * scale)), 1); };
    return {(static_cast<int>(frame.width) - toWhole(shown.width)) / 2,
            (static_cast<int>(frame.height) - toWhole(shown.height)) / 2, toWhole(m_size.width),
            toWhole(m_size.height)};
}

void SlidingFrame::layOut() const {
    const Area area = getShownArea();
    const graphene_point_t corner = {static_cast<float>(area.x), static_cast<float>(area.y)};
    GskTransform* transform = gsk_transform_translate(nullptr, &corner);
    if (isTurned()) {
        const graphene_point_t lowerLeft = {0, static_cast<float>(area.width)};
        transform = gsk_transform_rotate(gsk_transform_translate(transform, &lowerLeft), -90);
    }
    transform = gsk_transform_scale(transform, static_cast<float>(area.width) / m_size.width,
                                    static_cast<float>(area.height) / m_size.height);
    const graphene_point_t slide = {0, -getOffset()};
    transform = gsk_transform_translate(transform, &slide);
    gtk_widget_allocate(m_child, static_cast<int>(m_size.width), static_cast<int>(m_size.height), -1, transform);
}

void SlidingFrame::slideUp(float offset, float duration) {
    m_startOffset = getOffset();
    m_endOffset = offset;
    m_start = g_get_monotonic_time();
    m_duration = static_cast<gint64>(duration * G_USEC_PER_SEC);
    if (!m_frameCallback)
        m_frameCallback = gtk_widget_add_tick_callback(m_widget, onFrame, this, nullptr);
}

float SlidingFrame::getOffset() const {
    const gint64 elapsed = g_get_monotonic_time() - m_start;
    if (elapsed >= m_duration)
        return m_endOffset;
    const float t = static_cast<float>(elapsed) / static_cast<float>(m_duration);
    return m_startOffset + (m_endOffset - m_startOffset) * t * t * (3 - 2 * t); // starts and ends gently
}

gboolean SlidingFrame::onFrame(GtkWidget* widget, GdkFrameClock*, gpointer data) {
    auto* self = static_cast<SlidingFrame*>(data);
    gtk_widget_queue_allocate(widget);
    if (g_get_monotonic_time() - self->m_start < self->m_duration)
        return G_SOURCE_CONTINUE;
    self->m_frameCallback = 0;
    return G_SOURCE_REMOVE;
}

} // namespace engine
