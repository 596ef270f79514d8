#include "app/player/TouchLayout.h"

#include "app/player/PictureZoom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/core/EventListenerTouchAllAtOnce.h"
#include "engine/core/EventScroll.h"
#include "engine/core/Touch.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace engine;

namespace {

constexpr char TAP_KEY[] = "tap";
constexpr float SHORTEST_SWIPE = 11; // what is shorter is a tap

// In seconds. A second touch that comes later than a double tap's, but before another tap could begin, does nothing.
constexpr float BOUNCE = 0.05f;
constexpr float DOUBLE_TAP = 0.2f;
constexpr float NEXT_TAP = 0.25f;

} // namespace

TouchLayout* TouchLayout::create(const Size& size, PictureZoom& zoom, Events events) {
    auto layout = makeRef<TouchLayout>();
    if (!layout->init())
        return nullptr;
    layout->setContentSize(size);
    layout->m_zoom = &zoom;
    layout->m_events = std::move(events);
    return layout.autorelease();
}

void TouchLayout::onEnter() {
    Layout::onEnter();
    registerEvent();
    scheduleUpdate();
}

void TouchLayout::onExit() {
    Layout::onExit();
    getEventDispatcher()->removeListenersForNode(this);
    unscheduleUpdate();
}

void TouchLayout::update(float seconds) {
    m_sinceTouch = std::min(m_sinceTouch + seconds, 1.0F);
}

void TouchLayout::registerEvent() {
    const auto forEach = [](auto handle) {
        return [handle](const std::vector<Touch*>& touches, Event*) {
            for (const Touch* touch : touches)
                handle(*touch);
        };
    };
    auto* listener = EventListenerTouchAllAtOnce::create();
    listener->onTouchesBegan = forEach([this](const Touch& touch) { beginTouch(touch); });
    listener->onTouchesMoved = forEach([this](const Touch& touch) { moveTouch(touch); });
    listener->onTouchesEnded = forEach([this](const Touch& touch) { endTouch(touch); });
    listener->onTouchesCancelled = forEach([this](const Touch& touch) {
        m_swipe.reset();
        endTouch(touch);
    });
    getEventDispatcher()->addListenerWithNodePriority(listener, this);
    const auto turnWheel = [this](EventCustom* event) { turnWheelOver(static_cast<const EventScroll&>(*event)); };
    getEventDispatcher()->addListenerWithNodePriority(EventListenerCustom::create(EventScroll::NAME, turnWheel), this);
}

void TouchLayout::turnWheelOver(const EventScroll& scroll) {
    constexpr float FACTOR = 1.25F; // of a notch
    const Vec2 point = convertToNodeSpace(scroll.getPoint());
    const bool isOnPicture = Rect({}, m_contentSize).containsPoint(point) && m_events.hasPicture();
    if (isOnPicture && scroll.getKind() != EventScroll::Kind::RELEASED &&
        !getEventDispatcher()->findTouchedNode(scroll.getPoint()))
        m_zoom->zoomBy(std::pow(FACTOR, -scroll.getWay().y), point);
}

void TouchLayout::beginTouch(const Touch& touch) {
    const Vec2 point = convertToNodeSpace(touch.getLocation());
    if (!Rect({}, m_contentSize).containsPoint(point) || !m_events.mayTouch())
        return;
    m_fingers[touch.getSlot()] = point;
    m_swipe.reset();
    if (m_fingers.size() > 1) {
        m_start.reset();
        unschedule(TAP_KEY);
        return;
    }
    m_start = point;
    const float sinceTouch = std::exchange(m_sinceTouch, 1.0F);
    if (sinceTouch >= NEXT_TAP) {
        m_sinceTouch = 0;
        scheduleOnce([this](float) { m_events.onTap(); }, DOUBLE_TAP, TAP_KEY);
    } else if (sinceTouch > BOUNCE && sinceTouch < DOUBLE_TAP) {
        unschedule(TAP_KEY);
        if (m_events.hasPicture())
            m_zoom->toggleAt(point);
    }
}

void TouchLayout::moveTouch(const Touch& touch) {
    const auto finger = m_fingers.find(touch.getSlot());
    if (finger == m_fingers.end())
        return;
    const float lengthBefore = pinchLength();
    const Vec2 before = std::exchange(finger->second, convertToNodeSpace(touch.getLocation()));
    if (m_start && finger->second.distance(*m_start) >= SHORTEST_SWIPE)
        unschedule(TAP_KEY);
    if (!m_events.hasPicture())
        return;
    if (m_start && !m_zoom->isZoomed())
        noticeSwipe(finger->second - *m_start);
    if (m_fingers.size() == 1)
        m_zoom->moveBy(finger->second - before);
    else if (m_fingers.size() == 2 && lengthBefore > 0)
        m_zoom->zoomBy(pinchLength() / lengthBefore, (m_fingers.begin()->second + m_fingers.rbegin()->second) * 0.5f);
}

void TouchLayout::endTouch(const Touch& touch) {
    if (m_fingers.erase(touch.getSlot()) == 0)
        return;
    if (const std::optional<Direction> swipe = std::exchange(m_swipe, std::nullopt))
        m_events.onSwipe(*swipe);
}

void TouchLayout::noticeSwipe(const Vec2& way) {
    const long x = std::lround(way.x);
    const long y = std::lround(way.y);
    if (m_swipe || way.length() < SHORTEST_SWIPE || std::abs(x) == std::abs(y))
        return;
    if (std::abs(x) > std::abs(y))
        m_swipe = x > 0 ? Direction::RIGHT : Direction::LEFT;
    else
        m_swipe = y > 0 ? Direction::UP : Direction::DOWN;
}

float TouchLayout::pinchLength() const {
    return m_fingers.size() == 2 ? m_fingers.begin()->second.distance(m_fingers.rbegin()->second) : 0;
}
