#include "engine/core/Touch.h"

#include "engine/core/Director.h"

namespace engine {

namespace {

constexpr float SHORTEST_SWIPE = 60; // design points: 6 mm on a phone. Who taps slips less.

} // namespace

Vec2 Touch::getLocation() const {
    return Director::getInstance()->convertToGL(m_point);
}

Vec2 Touch::getPreviousLocation() const {
    return Director::getInstance()->convertToGL(m_previousPoint);
}

Vec2 Touch::getDelta() const {
    return getLocation() - getPreviousLocation();
}

void Touch::updatePoint(int slot, float x, float y) {
    m_slot = slot;
    m_previousPoint = m_point;
    m_point = Vec2(x, y);
    if (!m_startPointCaptured) {
        m_startPointCaptured = true;
        m_startPoint = m_point;
        m_previousPoint = m_point;
    }
    if (!m_isMouse && m_point.distance(m_startPoint) >= SHORTEST_SWIPE)
        forbidClick();
}

} // namespace engine
