#include "engine/platform/gtk/PictureArea.h"

#include "engine/platform/gtk/CairoPictureArea.h"
#include "engine/platform/gtk/GLPictureArea.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <string>
#include <string_view>

namespace engine {

namespace {

constexpr char CHOSEN_RENDERER[] = "GSK_RENDERER"; // GTK's variable

constexpr char RASTERISER_THREADS[] = "LP_NUM_THREADS"; // Mesa's variable
constexpr guint MOST_RASTERISER_THREADS = 4;

/// Mesa's renderers that have no graphics card.
bool isSoftware(std::string_view renderer) {
    constexpr std::string_view NAMES[] = {"llvmpipe", "softpipe", "swrast"};
    return std::ranges::any_of(NAMES, [renderer](std::string_view name) { return renderer.find(name) != name.npos; });
}

} // namespace

void PictureArea::chooseDrawing(GdkDisplay* display) {
    // Each part of a picture wakes all of them: more cost more than they help. Mesa reads it with the first context.
    if (g_get_num_processors() > MOST_RASTERISER_THREADS)
        g_setenv(RASTERISER_THREADS, std::to_string(MOST_RASTERISER_THREADS).c_str(), false);
    if (g_getenv(CHOSEN_RENDERER))
        return;
    GdkGLContext* context = CairoPictureArea::createContext(display);
    if (!context)
        return;
    gdk_gl_context_make_current(context);
    const auto* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    if (renderer && isSoftware(renderer))
        g_setenv(CHOSEN_RENDERER, "cairo", false);
    gdk_gl_context_clear_current();
    g_object_unref(context);
}

std::unique_ptr<PictureArea> PictureArea::create(GtkWindow* window, std::function<void()> onShown) {
    if (GSK_IS_CAIRO_RENDERER(gtk_native_get_renderer(GTK_NATIVE(window))))
        return std::make_unique<CairoPictureArea>(gtk_widget_get_display(GTK_WIDGET(window)), std::move(onShown));
    return std::make_unique<GLPictureArea>(std::move(onShown));
}

} // namespace engine
