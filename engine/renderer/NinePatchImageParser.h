#pragma once

#include "engine/core/Geometry.h"

#include <cstddef>
#include <string>

namespace engine {

class Image;

/// Reads the stretchable spans that a ".9.png" picture marks with opaque pixels in its top row and left column.
class NinePatchImageParser {
public:
    /// Reads the part `frameRect` of the image, in pixels from the top left; `rotated` when that part is stored turned
    /// by 90 degrees. The image must outlive the parser.
    NinePatchImageParser(const Image* image, const Rect& frameRect, bool rotated);

    static bool isNinePatchImage(const std::string& path);

    /// The span that stretches in both directions, in points. Empty for pictures without alpha.
    Rect parseCapInset() const;

private:
    enum class Direction { HORIZONTAL, VERTICAL };

    /// The frame's first pixel to look at, counted in pixels from the image's first.
    std::ptrdiff_t getPixelOriginOffset(Direction direction) const;
    /// Start and end of the marked span, in pixels.
    Vec2 parseHorizontalMargin() const;
    Vec2 parseVerticalMargin() const;
    Vec2 scanMarkers(std::ptrdiff_t offset, std::ptrdiff_t stride, int first, int last) const;

    const Image* m_image;
    Rect m_imageFrame;
    bool m_isRotated;
};

} // namespace engine
