#include "engine/platform/gtk/CairoPictureArea.h"

#include "engine/core/Log.h"
#include "engine/platform/SurfaceRenderer.h"
#include "engine/renderer/FrameDigest.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <utility>

namespace engine {

namespace {

constexpr int BAND_HEIGHT = 32;
constexpr int OVERLAP = 4; // with the next band, as a fractional scale leaves their edges translucent

struct PictureWidget {
    GtkWidget parent;
    const CairoPictureArea* area;
};

GType getPictureWidgetType() {
    const auto initialize = [](gpointer widgetClass, gpointer) {
        GTK_WIDGET_CLASS(widgetClass)->snapshot = [](GtkWidget* widget, GtkSnapshot* snapshot) {
            reinterpret_cast<PictureWidget*>(widget)->area->draw(snapshot);
        };
    };
    static const GType type = g_type_register_static_simple(GTK_TYPE_WIDGET, "EnginePicture", sizeof(GtkWidgetClass),
                                                            initialize, sizeof(PictureWidget), nullptr, GTypeFlags(0));
    return type;
}

/// Cairo has the first row on top, and no alpha here: blending in the engine's scenes leaves some below 1.
cairo_surface_t* toImage(const std::vector<Color4B>& rows, int width) {
    const int height = static_cast<int>(rows.size()) / width;
    cairo_surface_t* image = cairo_image_surface_create(CAIRO_FORMAT_RGB24, width, height);
    cairo_surface_flush(image);
    unsigned char* memory = cairo_image_surface_get_data(image);
    const int stride = cairo_image_surface_get_stride(image);
    for (int y = 0; y < height; ++y) {
        const Color4B* from = &rows[static_cast<std::size_t>(height - 1 - y) * width];
        auto* to = reinterpret_cast<std::uint32_t*>(memory + static_cast<std::ptrdiff_t>(y) * stride);
        std::transform(from, from + width, to, [](Color4B color) {
            return static_cast<std::uint32_t>(color.r << 16 | color.g << 8 | color.b);
        });
    }
    cairo_surface_mark_dirty(image);
    return image;
}

} // namespace

GdkGLContext* CairoPictureArea::createContext(GdkDisplay* display) {
    GError* error = nullptr;
    GdkGLContext* context = gdk_display_create_gl_context(display, &error);
    if (context) {
        gdk_gl_context_set_allowed_apis(context, GDK_GL_API_GLES);
        gdk_gl_context_set_required_version(context, 3, 0);
        if (gdk_gl_context_realize(context, &error))
            return context;
        g_object_unref(context);
    }
    log("No OpenGL ES: %s", error->message);
    g_error_free(error);
    return nullptr;
}

CairoPictureArea::CairoPictureArea(GdkDisplay* display, std::function<void()> onShown)
    : PictureArea(GTK_WIDGET(g_object_new(getPictureWidgetType(), nullptr)), std::move(onShown)),
      m_context(createContext(display)) {
    reinterpret_cast<PictureWidget*>(getWidget())->area = this;
}

CairoPictureArea::~CairoPictureArea() {
    g_clear_object(&m_context);
}

void CairoPictureArea::makeContextCurrent() {
    if (m_context)
        gdk_gl_context_make_current(m_context);
}

void CairoPictureArea::show(SurfaceRenderer& renderer, const PixelBox& changed) {
    const bool isResized = m_width != renderer.getBackingWidth() || m_height != renderer.getBackingHeight();
    m_width = renderer.getBackingWidth();
    m_height = renderer.getBackingHeight();
    m_bands.resize((m_height + BAND_HEIGHT - 1) / BAND_HEIGHT);
    for (int band = 0; std::cmp_less(band, m_bands.size()); ++band) {
        const int top = band * BAND_HEIGHT;
        // The GL counts from below.
        if (isResized || (m_height - top > changed.bottom && m_height - top - BAND_HEIGHT - OVERLAP < changed.top))
            m_bands[band] = readBand(top);
    }
    gtk_widget_queue_draw(getWidget());
}

CairoPictureArea::Band CairoPictureArea::readBand(int top) {
    const int height = std::min(BAND_HEIGHT + OVERLAP, m_height - top);
    m_rows.resize(static_cast<std::size_t>(m_width) * height);
    glReadPixels(0, m_height - top - height, m_width, height, GL_RGBA, GL_UNSIGNED_BYTE, m_rows.data());

    const graphene_rect_t place = {{0, static_cast<float>(top)},
                                   {static_cast<float>(m_width), static_cast<float>(height)}};
    Band band(gsk_cairo_node_new(&place));
    cairo_surface_t* image = toImage(m_rows, m_width);
    cairo_t* drawing = gsk_cairo_node_get_draw_context(band.get());
    cairo_set_source_surface(drawing, image, 0, top);
    cairo_paint(drawing);
    cairo_destroy(drawing);
    cairo_surface_destroy(image);
    return band;
}

void CairoPictureArea::draw(GtkSnapshot* snapshot) const {
    if (m_bands.empty())
        return;
    // The widget may have another size for a moment.
    gtk_snapshot_scale(snapshot, static_cast<float>(gtk_widget_get_width(getWidget())) / static_cast<float>(m_width),
                       static_cast<float>(gtk_widget_get_height(getWidget())) / static_cast<float>(m_height));
    for (const Band& band : m_bands)
        gtk_snapshot_append_node(snapshot, band.get());
    reportShown();
}

} // namespace engine
