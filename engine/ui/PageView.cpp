#include "engine/ui/PageView.h"

#include "engine/core/ObjectFactory.h"
#include "engine/core/Touch.h"

#include <algorithm>
#include <cmath>

namespace engine::ui {

namespace {

const ObjectFactory::TypeInfo PAGE_VIEW_TYPE("PageView", [] { return static_cast<Ref*>(PageView::create()); });

/// How far a touch that began on a widget inside goes before it drags the pages, in points.
constexpr float CHILD_TOUCH_THRESHOLD = 5;
constexpr float TURN_DURATION = 0.2f; // seconds

} // namespace

PageView* PageView::create() {
    auto view = makeRef<PageView>();
    return view->init() ? view.autorelease() : nullptr;
}

PageView::PageView() {
    Widget::setTouchEnabled(true);
}

PageView::~PageView() = default;

bool PageView::init() {
    if (!Layout::init())
        return false;
    setClippingEnabled(true);
    return true;
}

std::string PageView::getDescription() const {
    return "PageView";
}

void PageView::onEnter() {
    Layout::onEnter();
    scheduleUpdate();
}

// Pages

void PageView::appendPage(Widget* page) {
    if (!page || m_pages.contains(page))
        return;
    addChild(page);
    m_pages.pushBack(page);
    if (m_currentPage < 0)
        m_currentPage = 0;
    m_layoutDirty = true;
}

void PageView::onSizeChanged() {
    Layout::onSizeChanged();
    m_layoutDirty = true;
}

void PageView::applyLayout() {
    if (!m_layoutDirty)
        return;
    placePages();
    const Vector<Widget*> pages = m_pages; // a callback of what they hold may add more
    for (Widget* page : pages)
        page->setContentSize(m_contentSize);
    m_layoutDirty = false;
}

void PageView::placePages() {
    m_currentPage = std::min(m_currentPage, std::ssize(m_pages) - 1);
    m_turning = false;
    // The next page of a vertical view lies below.
    const float step = isVertical() ? -getPageLength() : getPageLength();
    for (std::ptrdiff_t i = 0; i < std::ssize(m_pages); ++i)
        m_pages[i]->setPosition(alongVector(step * static_cast<float>(i - m_currentPage)));
}

void PageView::shiftPages(const Vec2& offset) {
    for (Widget* page : m_pages)
        page->setPosition(page->getPosition() + offset);
}

// Touches

void PageView::onTouchMoved(Touch* touch, Event* event) {
    Layout::onTouchMoved(touch, event);
    if (!m_intercepting)
        handleDrag(touch);
}

void PageView::onTouchEnded(Touch* touch, Event* event) {
    Layout::onTouchEnded(touch, event);
    if (!m_intercepting)
        handleDragEnd(touch);
    m_intercepting = false;
}

void PageView::onTouchCancelled(Touch* touch, Event* event) {
    Layout::onTouchCancelled(touch, event);
    if (!m_intercepting)
        handleDragEnd(touch);
    m_intercepting = false;
}

void PageView::interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) {
    if (!isTouchEnabled()) {
        Layout::interceptChildTouch(type, sender, touch);
        return;
    }
    switch (type) {
    case TouchEventType::BEGAN:
        m_touchStartPoint = touch->getLocation();
        m_intercepting = true;
        break;
    case TouchEventType::MOVED:
        if (std::abs(along(sender->getTouchStartPoint() - touch->getLocation())) > CHILD_TOUCH_THRESHOLD) {
            touch->forbidClick();
            sender->setPressed(false);
            handleDrag(touch);
        }
        break;
    case TouchEventType::ENDED:
    case TouchEventType::CANCELLED:
        handleDragEnd(touch);
        if (sender->consumesTouches())
            m_intercepting = false;
        break;
    }
}

void PageView::handleDrag(Touch* touch) {
    const float distance = along(touch->getLocation() - touch->getPreviousLocation());
    if (distance > 0)
        m_dragDirection = isVertical() ? DragDirection::UP : DragDirection::RIGHT;
    else if (distance < 0)
        m_dragDirection = isVertical() ? DragDirection::DOWN : DragDirection::LEFT;
    dragPages(alongVector(distance));
}

bool PageView::dragPages(const Vec2& offset) {
    if (m_pages.empty())
        return false;
    const Widget* first = m_pages.front();
    const Widget* last = m_pages.back();
    float toEnd = 0;
    bool reachesEnd = false;
    switch (m_dragDirection) {
    case DragDirection::LEFT:
        toEnd = m_contentSize.width - last->getRightEdge();
        reachesEnd = offset.x <= toEnd;
        break;
    case DragDirection::RIGHT:
        toEnd = -first->getLeftEdge();
        reachesEnd = offset.x >= toEnd;
        break;
    case DragDirection::UP:
        toEnd = -last->getBottomEdge();
        reachesEnd = offset.y >= toEnd;
        break;
    case DragDirection::DOWN:
        toEnd = m_contentSize.height - first->getTopEdge();
        reachesEnd = offset.y <= toEnd;
        break;
    }
    shiftPages(reachesEnd ? alongVector(toEnd) : offset);
    return !reachesEnd;
}

void PageView::handleDragEnd(Touch*) {
    if (m_pages.empty())
        return;
    const Vec2 position = m_pages[m_currentPage]->getPosition();
    // How far the pages have gone towards the next one.
    const float way = isVertical() ? position.y : -position.x;
    const float threshold = m_behavior.turnThreshold > 0 ? m_behavior.turnThreshold : getPageLength() / 2;
    const std::ptrdiff_t step = way >= threshold ? 1 : way <= -threshold ? -1 : 0;
    const std::ptrdiff_t target = m_currentPage + step;
    if (target < 0 || target >= std::ssize(m_pages))
        dragPages(alongVector(along(position)));
    else
        turnToPage(target);
}

// Turning

void PageView::turnToPage(std::ptrdiff_t index) {
    if (index < 0 || index >= std::ssize(m_pages))
        return;
    m_currentPage = index;
    m_turnDistance = -along(m_pages[index]->getPosition());
    m_turnSpeed = std::abs(m_turnDistance) / TURN_DURATION;
    m_turning = true;
}

void PageView::update(float seconds) {
    if (m_turning)
        stepPageTurn(seconds);
}

void PageView::stepPageTurn(float seconds) {
    float step = std::copysign(m_turnSpeed * seconds, m_turnDistance);
    if (std::abs(step) >= std::abs(m_turnDistance)) {
        step = m_turnDistance;
        m_turning = false;
    }
    m_turnDistance -= step;
    dragPages(alongVector(step));
    if (!m_turning)
        firePageTurned();
}

void PageView::firePageTurned() {
    // Copies: a callback may set another one.
    if (const PageTurnCallback callback = m_behavior.pageTurnCallback)
        callback(this, EventType::PAGE_TURNED);
    if (const GenericEventCallback callback = m_genericEventCallback)
        callback(this, static_cast<int>(EventType::PAGE_TURNED));
}

// Duplication

Widget* PageView::createEmptyClone() const {
    return create();
}

void PageView::copyOwnProperties(Widget* model) {
    const auto* view = dynamic_cast<PageView*>(model);
    if (!view)
        return;
    Layout::copyOwnProperties(model);
    m_behavior = view->m_behavior;
    m_genericEventCallback = view->m_genericEventCallback;
}

void PageView::cloneChildrenFrom(Widget* model) {
    for (Widget* page : static_cast<PageView*>(model)->m_pages)
        appendPage(page->duplicate());
}

} // namespace engine::ui
