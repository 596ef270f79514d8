#include "app/player/PictureZoom.h"

#include "engine/core/Node.h"

#include <algorithm>

using namespace engine;

namespace {
constexpr float LARGEST = 3;
constexpr float DOUBLE = 2;
} // namespace

bool PictureZoom::isZoomed() const {
    return m_picture.getScale() > 1;
}

void PictureZoom::toggleAt(const Vec2& point) {
    if (isZoomed())
        reset();
    else
        zoomBy(DOUBLE, point);
}

void PictureZoom::zoomBy(float factor, const Vec2& point) {
    const float before = m_picture.getScale();
    const float after = std::clamp(before * factor, 1.0F, LARGEST);
    m_picture.setScale(after);
    place(point + (m_picture.getPosition() - point) * (after / before));
}

void PictureZoom::moveBy(const Vec2& way) {
    place(m_picture.getPosition() + way);
}

void PictureZoom::reset() {
    m_picture.setScale(1);
    place(Vec2());
}

void PictureZoom::place(const Vec2& position) {
    const Size& size = m_picture.getContentSize();
    const Vec2 middle(size.width / 2, size.height / 2);
    const Vec2 room = middle * (m_picture.getScale() - 1);
    m_picture.setPosition(Vec2(std::clamp(position.x, middle.x - room.x, middle.x + room.x),
                               std::clamp(position.y, middle.y - room.y, middle.y + room.y)));
}
