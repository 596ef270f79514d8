#include "engine/renderer/NinePatchImageParser.h"

#include "engine/core/Director.h"
#include "engine/platform/Image.h"

namespace engine {
namespace {

constexpr const char* K_SUFFIX = ".9.png";

/// 0 for formats in which this parser finds no markers.
int bytesPerPixel(const Image& image) {
    switch (image.getRenderFormat()) {
    case PixelFormat::RGBA8888:
        return 4;
    case PixelFormat::AI88:
        return 2;
    default:
        return 0;
    }
}

} // namespace

NinePatchImageParser::NinePatchImageParser(const Image* image, const Rect& frameRect, bool rotated)
    : m_image(image),
      m_imageFrame(frameRect),
      m_isRotated(rotated) {}

bool NinePatchImageParser::isNinePatchImage(const std::string& path) {
    return path.size() > std::char_traits<char>::length(K_SUFFIX) && path.ends_with(K_SUFFIX);
}

Rect NinePatchImageParser::parseCapInset() const {
    if (bytesPerPixel(*m_image) == 0)
        return {};
    const Vec2 horizontal = parseHorizontalMargin();
    const Vec2 vertical = parseVerticalMargin();
    const float scale = Director::getInstance()->getContentScaleFactor();
    const float width = (horizontal.y - horizontal.x) / scale;
    const float height = (vertical.y - vertical.x) / scale;
    if (m_isRotated)
        return Rect(vertical.y / scale, (m_imageFrame.size.height - horizontal.y) / scale, height, width);
    return Rect(horizontal.x / scale, vertical.x / scale, width, height);
}

std::ptrdiff_t NinePatchImageParser::getPixelOriginOffset(Direction direction) const {
    const std::ptrdiff_t row = static_cast<int>(m_imageFrame.origin.y);
    const std::ptrdiff_t origin = row * m_image->getWidth() + static_cast<int>(m_imageFrame.origin.x);
    if (direction == Direction::VERTICAL && m_isRotated)
        return origin + static_cast<int>(m_imageFrame.size.height) - 1;
    return origin;
}

Vec2 NinePatchImageParser::parseHorizontalMargin() const {
    const float origin = m_imageFrame.origin.x;
    const int length = static_cast<int>(m_isRotated ? m_imageFrame.size.height : m_imageFrame.size.width);
    return scanMarkers(getPixelOriginOffset(Direction::HORIZONTAL), 1, static_cast<int>(origin),
                       static_cast<int>(origin + static_cast<float>(length)));
}

Vec2 NinePatchImageParser::parseVerticalMargin() const {
    const float origin = m_imageFrame.origin.y;
    const int length = static_cast<int>(m_isRotated ? m_imageFrame.size.width : m_imageFrame.size.height);
    return scanMarkers(getPixelOriginOffset(Direction::VERTICAL), m_image->getWidth(), static_cast<int>(origin),
                       static_cast<int>(origin + static_cast<float>(length)));
}

/// The span begins at the last change to a visible pixel before the first change to a transparent one.
Vec2 NinePatchImageParser::scanMarkers(std::ptrdiff_t offset, std::ptrdiff_t stride, int first, int last) const {
    const int pixelSize = bytesPerPixel(*m_image);
    const std::uint8_t* alpha = m_image->getData() + (offset + 1) * pixelSize - 1; // each pixel's last byte
    int start = 0;
    for (int i = 1; i < last - first; ++i) {
        const std::uint8_t previous = *alpha;
        alpha += stride * pixelSize;
        if (*alpha == previous)
            continue;
        if (*alpha == 0)
            return Vec2(static_cast<float>(start), static_cast<float>(i));
        start = i;
    }
    return Vec2(static_cast<float>(start), 0);
}

} // namespace engine
