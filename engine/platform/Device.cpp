#include "engine/platform/Device.h"

#include "engine/platform/AccelerometerDispatcher.h"
#include "engine/platform/DeviceHost.h"
#include "engine/renderer/FontDefinition.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <memory>

namespace engine {
namespace {

DeviceHost* g_host = nullptr;
int g_dotsPerInch = -1; // until first asked for

constexpr int K_MAX_BITMAP_SIDE = 32767; // Cairo's limit

template <auto Release>
struct Releaser {
    template <typename T>
    void operator()(T* object) const {
        Release(object);
    }
};
using ContextPtr = std::unique_ptr<PangoContext, Releaser<g_object_unref>>;
using LayoutPtr = std::unique_ptr<PangoLayout, Releaser<g_object_unref>>;
using LayoutIterPtr = std::unique_ptr<PangoLayoutIter, Releaser<pango_layout_iter_free>>;
using FontPtr = std::unique_ptr<PangoFontDescription, Releaser<pango_font_description_free>>;
using FontOptionsPtr = std::unique_ptr<cairo_font_options_t, Releaser<cairo_font_options_destroy>>;
using SurfacePtr = std::unique_ptr<cairo_surface_t, Releaser<cairo_surface_destroy>>;
using TextPtr = std::unique_ptr<char, Releaser<g_free>>;
using CairoPtr = std::unique_ptr<cairo_t, Releaser<cairo_destroy>>;

int pixelsRoundedUp(int pangoUnits) {
    return (pangoUnits + PANGO_SCALE - 1) / PANGO_SCALE;
}

int boxSide(float side) {
    return static_cast<int>(std::clamp(side, 0.0F, float{K_MAX_BITMAP_SIDE}));
}

LayoutPtr createLayout(const char* text, const FontDefinition& definition) {
    const ContextPtr context(pango_font_map_create_context(pango_cairo_font_map_get_default()));
    // Hinting is the desktop's own. Colour fringes would be wrong on a picture that is drawn over anything.
    const FontOptionsPtr options(cairo_font_options_create());
    cairo_font_options_set_antialias(options.get(), CAIRO_ANTIALIAS_GRAY);
    cairo_font_options_set_hint_metrics(options.get(), CAIRO_HINT_METRICS_ON);
    pango_cairo_context_set_font_options(context.get(), options.get());

    // Labels may name a font file. Without a family of that name Pango takes the system's font.
    const std::string family = std::filesystem::path(definition.fontName).stem().string();
    const FontPtr font(pango_font_description_new());
    pango_font_description_set_family(font.get(), family.c_str());
    pango_font_description_set_absolute_size(font.get(), double{PANGO_SCALE} * definition.fontSize);

    LayoutPtr layout(pango_layout_new(context.get()));
    pango_layout_set_font_description(layout.get(), font.get());
    pango_layout_set_wrap(layout.get(), PANGO_WRAP_WORD_CHAR);
    const TextPtr validText(g_utf8_make_valid(text, -1)); // Pango would log every text that isn't
    pango_layout_set_text(layout.get(), validText.get(), -1);
    return layout;
}

/// The lines of a text that have room in its box; the first one always has.
struct TextLines {
    int count = 0;
    int height = 0; // pixels
};

TextLines fittingLines(PangoLayout* layout, int boxHeight) {
    TextLines lines;
    const LayoutIterPtr line(pango_layout_get_iter(layout));
    do {
        int bottom = 0;
        pango_layout_iter_get_line_yrange(line.get(), nullptr, &bottom);
        const int height = pixelsRoundedUp(bottom);
        if (lines.count > 0 && boxHeight > 0 && height > boxHeight)
            break;
        ++lines.count;
        lines.height = height;
    } while (pango_layout_iter_next_line(line.get()));
    return lines;
}

PangoAlignment horizontalAlignment(Device::TextAlign alignment) {
    switch (static_cast<int>(alignment) & 0xF) {
    case 2:
        return PANGO_ALIGN_RIGHT;
    case 3:
        return PANGO_ALIGN_CENTER;
    default:
        return PANGO_ALIGN_LEFT;
    }
}

int verticalOffset(Device::TextAlign alignment, int textHeight, int boxHeight) {
    const int space = std::max(boxHeight - textHeight, 0);
    switch (static_cast<int>(alignment) >> 4) {
    case 1:
        return 0;
    case 3:
        return space / 2;
    default:
        return space;
    }
}

void setColor(cairo_t* cairo, const Color3B& color, std::uint8_t alpha) {
    cairo_set_source_rgba(cairo, color.r / 255.0, color.g / 255.0, color.b / 255.0, alpha / 255.0);
}

template <typename Draw>
void drawLines(cairo_t* cairo, PangoLayout* layout, int count, int x, int y, Draw draw) {
    const LayoutIterPtr line(pango_layout_get_iter(layout));
    for (int i = 0; i < count; ++i, pango_layout_iter_next_line(line.get())) {
        PangoRectangle extents;
        pango_layout_iter_get_line_extents(line.get(), nullptr, &extents);
        cairo_move_to(cairo, x + pango_units_to_double(extents.x),
                      y + pango_units_to_double(pango_layout_iter_get_baseline(line.get())));
        draw(cairo, pango_layout_iter_get_line_readonly(line.get()));
    }
}

/// Cairo's pixels are native 32-bit numbers, textures want the bytes R, G, B, A.
void swapToRgba(std::uint8_t* pixels, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i)
        std::swap(pixels[4 * i], pixels[4 * i + 2]);
}

} // namespace

void Device::setHost(DeviceHost* host) {
    g_host = host;
    g_dotsPerInch = -1;
}

DeviceHost* Device::getHost() {
    return g_host;
}

int Device::getDotsPerInch() {
    if (g_dotsPerInch == -1)
        g_dotsPerInch = (g_host ? g_host->getScreenScale() : 1) * (g_host && g_host->isTablet() ? 132 : 163);
    return g_dotsPerInch;
}

void Device::setKeepScreenOn(bool keepOn) {
    if (g_host)
        g_host->setKeepScreenOn(keepOn);
}

void Device::setAccelerometerEnabled(bool enabled) {
    AccelerometerDispatcher::getInstance().setAccelerometerEnabled(enabled);
}

void Device::setAccelerometerInterval(float interval) {
    AccelerometerDispatcher::getInstance().setAccelerometerInterval(interval);
}

Data Device::renderTextToBitmap(const char* text, const FontDefinition& definition, TextAlign alignment, int& width,
                                int& height, bool& hasPremultipliedAlpha) {
    if (!text || definition.fontSize <= 0)
        return {};
    const int boxWidth = boxSide(definition.dimensions.width);
    const int boxHeight = boxSide(definition.dimensions.height);
    const LayoutPtr layout = createLayout(text, definition);
    pango_layout_set_width(layout.get(), boxWidth > 0 ? boxWidth * PANGO_SCALE : -1);
    PangoRectangle extents;
    pango_layout_get_extents(layout.get(), nullptr, &extents);
    const TextLines lines = fittingLines(layout.get(), boxHeight);

    const int textWidth = std::max(pixelsRoundedUp(extents.width), boxWidth);
    const int textHeight = std::max(lines.height, boxHeight);
    const FontDefinition::Stroke& stroke = definition.stroke;
    const int margin = stroke.enabled ? static_cast<int>(std::ceil(stroke.size)) : 0;
    const int bitmapWidth = textWidth + 2 * margin;
    const int bitmapHeight = textHeight + 2 * margin;
    if (textWidth == 0 || bitmapWidth > K_MAX_BITMAP_SIDE || bitmapHeight > K_MAX_BITMAP_SIDE)
        return {};

    const std::size_t pixelCount = static_cast<std::size_t>(bitmapWidth) * bitmapHeight;
    auto* pixels = static_cast<std::uint8_t*>(std::calloc(pixelCount, 4));
    if (!pixels)
        return {};
    Data bitmap;
    bitmap.adoptBuffer(pixels, static_cast<ssize_t>(pixelCount * 4));
    const SurfacePtr surface(
        cairo_image_surface_create_for_data(pixels, CAIRO_FORMAT_ARGB32, bitmapWidth, bitmapHeight, bitmapWidth * 4));
    const CairoPtr cairo(cairo_create(surface.get()));
    if (cairo_status(cairo.get()) != CAIRO_STATUS_SUCCESS)
        return {};

    pango_layout_set_width(layout.get(), textWidth * PANGO_SCALE);
    pango_layout_set_alignment(layout.get(), horizontalAlignment(alignment));
    const int y = margin + verticalOffset(alignment, lines.height, boxHeight);
    if (margin > 0) {
        setColor(cairo.get(), stroke.color, stroke.alpha);
        cairo_set_line_width(cairo.get(), stroke.size);
        cairo_set_line_join(cairo.get(), CAIRO_LINE_JOIN_ROUND);
        drawLines(cairo.get(), layout.get(), lines.count, margin, y, pango_cairo_layout_line_path);
        cairo_stroke(cairo.get());
    }
    setColor(cairo.get(), definition.fillColor, definition.fillAlpha);
    drawLines(cairo.get(), layout.get(), lines.count, margin, y, pango_cairo_show_layout_line);
    cairo_surface_flush(surface.get());
    swapToRgba(pixels, pixelCount);

    width = bitmapWidth;
    height = bitmapHeight;
    hasPremultipliedAlpha = true;
    return bitmap;
}

} // namespace engine
