#include "engine/ui/ScrollView.h"

#include "engine/core/Director.h"
#include "engine/core/Easing.h"
#include "engine/core/EventScroll.h"
#include "engine/core/ObjectFactory.h"
#include "engine/core/Touch.h"
#include "engine/core/Utils.h"
#include "engine/core/Vec3.h"
#include "engine/platform/Device.h"
#include "engine/platform/GLView.h"
#include "engine/renderer/Camera.h"
#include "engine/ui/ScrollViewBar.h"

#include <algorithm>
#include <cmath>

namespace engine::ui {

namespace {

const ObjectFactory::TypeInfo SCROLL_VIEW_TYPE("ScrollView", [] { return static_cast<Ref*>(ScrollView::create()); });

constexpr int INNER_CONTAINER_Z_ORDER = 1;
constexpr int INNER_CONTAINER_TAG = 1;
constexpr int SCROLL_BAR_Z_ORDER = 2;

constexpr float MAX_INERTIA_SPEED = 2500; // points a second, along each axis
constexpr float INERTIA_DECELERATION = 700;
/// How much faster the inertia ends beyond an end of the content.
constexpr float OUT_OF_BOUNDARY_BRAKE = 45000 / INERTIA_DECELERATION;
/// Content that is slower than this can be hit. Who touches it while it runs wants it to stand still.
constexpr float HITTABLE_SPEED = 100; // points a second
constexpr float BOUNCE_DURATION = 1;
constexpr float GLIDE_TIME = 0.06f; // seconds in which two thirds of what is left are done

} // namespace

ScrollView* ScrollView::create() {
    auto view = makeRef<ScrollView>();
    return view->init() ? view.autorelease() : nullptr;
}

ScrollView::ScrollView() {
    m_passesTouchesToParent = false;
    Widget::setTouchEnabled(true);
}

ScrollView::~ScrollView() = default;

bool ScrollView::init() {
    if (!Layout::init())
        return false;
    setClippingEnabled(true);
    // Touches reach the widgets inside directly, and this view through them.
    m_innerContainer->setTouchEnabled(false);
    createScrollBars();
    return true;
}

std::string ScrollView::getDescription() const {
    return "ScrollView";
}

void ScrollView::createRenderers() {
    m_innerContainer = Layout::create();
    m_innerContainer->setColor(Color3B::WHITE);
    m_innerContainer->setOpacity(255);
    m_innerContainer->setCascadeColorEnabled(true);
    m_innerContainer->setCascadeOpacityEnabled(true);
    addProtectedChild(m_innerContainer, INNER_CONTAINER_Z_ORDER, INNER_CONTAINER_TAG);
}

void ScrollView::onEnter() {
    Layout::onEnter();
    scheduleUpdate();
}

void ScrollView::setDirection(Direction direction) {
    m_direction = direction;
    removeScrollBars();
    createScrollBars();
}

// Content

void ScrollView::addChild(Node* child, int localZOrder, int tag) {
    m_innerContainer->addChild(child, localZOrder, tag);
}

void ScrollView::addChild(Node* child, int localZOrder, const std::string& name) {
    m_innerContainer->addChild(child, localZOrder, name);
}

Node* ScrollView::getChildByTag(int tag) const {
    return m_innerContainer->getChildByTag(tag);
}

Node* ScrollView::getChildByName(const std::string& name) const {
    return m_innerContainer->getChildByName(name);
}

Vector<Node*>& ScrollView::getChildren() {
    return m_innerContainer->getChildren();
}

const Vector<Node*>& ScrollView::getChildren() const {
    return m_innerContainer->getChildren();
}

std::ptrdiff_t ScrollView::getChildrenCount() const {
    return m_innerContainer->getChildrenCount();
}

void ScrollView::removeChild(Node* child, bool cleanup) {
    m_innerContainer->removeChild(child, cleanup);
}

void ScrollView::removeAllChildren() {
    m_innerContainer->removeAllChildren();
}

void ScrollView::removeAllChildrenWithCleanup(bool cleanup) {
    m_innerContainer->removeAllChildrenWithCleanup(cleanup);
}

void ScrollView::setLayoutType(LayoutType type) {
    m_innerContainer->setLayoutType(type);
}

Layout::LayoutType ScrollView::getLayoutType() const {
    return m_innerContainer->getLayoutType();
}

void ScrollView::applyLayout() {
    m_layoutDirty = false;
}

Widget* ScrollView::findNextFocus(FocusDirection direction, Widget* current) {
    if (current == m_innerContainer)
        return Widget::findNextFocus(direction, this); // the focus leaves the content
    const LayoutType type = getLayoutType();
    if (type != LayoutType::VERTICAL && type != LayoutType::HORIZONTAL)
        return Widget::findNextFocus(direction, current);
    if (current == this)
        return LayoutFocus::moveTo(direction, this, m_innerContainer);
    return m_innerContainer->findNextFocus(direction, current);
}

void ScrollView::onSizeChanged() {
    Layout::onSizeChanged();
    m_boundary.top = m_contentSize.height;
    m_boundary.right = m_contentSize.width;
    const Size& inner = m_innerContainer->getContentSize();
    m_innerContainer->setContentSize(
        {std::max(inner.width, m_contentSize.width), std::max(inner.height, m_contentSize.height)});
    placeInnerContainer({0, m_contentSize.height - m_innerContainer->getContentSize().height});
}

void ScrollView::resizeInnerContainer(const Size& size) {
    const Size before = m_innerContainer->getContentSize();
    m_innerContainer->setContentSize(
        {std::max(size.width, m_contentSize.width), std::max(size.height, m_contentSize.height)});
    const Size inner = m_innerContainer->getContentSize();
    const bool endsInView = m_innerContainer->getRightEdge() <= m_contentSize.width;
    const Vec2 offset(endsInView ? before.width - inner.width : 0, before.height - inner.height);
    if (offset != Vec2())
        shiftInnerContainer(offset);

    const Vec2& anchor = m_innerContainer->getAnchorPoint();
    Vec2 position = m_innerContainer->getPosition();
    if (m_innerContainer->getLeftEdge() > 0)
        position.x = anchor.x * inner.width;
    if (m_innerContainer->getRightEdge() < m_contentSize.width)
        position.x = m_contentSize.width - (1 - anchor.x) * inner.width;
    if (position.y > 0)
        position.y = anchor.y * inner.height;
    if (m_innerContainer->getTopEdge() < m_contentSize.height)
        position.y = m_contentSize.height - (1 - anchor.y) * inner.height;
    placeInnerContainer(position);
}

void ScrollView::jumpToVerticalPercent(float percent) {
    const float hidden = m_contentSize.height - m_innerContainer->getContentSize().height;
    jumpInnerContainerTo({m_innerContainer->getPositionX(), hidden + hidden * percent / -100});
}

void ScrollView::jumpInnerContainerTo(const Vec2& position) {
    const Size& inner = m_innerContainer->getContentSize();
    Vec2 limited = position;
    if (position.y <= 0 && m_direction != Direction::HORIZONTAL)
        limited.y = std::max(position.y, m_contentSize.height - inner.height);
    if (position.x <= 0 && m_direction != Direction::VERTICAL)
        limited.x = std::max(position.x, m_contentSize.width - inner.width);
    placeInnerContainer(limited);
}

// Placing and moving

void ScrollView::placeInnerContainer(const Vec2& position) {
    m_innerContainer->setPosition(position);
    fireScrollEvent(EventType::INNER_CONTAINER_MOVED);
}

void ScrollView::shiftInnerContainer(const Vec2& offset) {
    placeInnerContainer(m_innerContainer->getPosition() + offset);
}

Vec2 ScrollView::outOfBoundaryAmount(const Vec2& offset) const {
    const float left = m_innerContainer->getLeftEdge() + offset.x;
    const float right = m_innerContainer->getRightEdge() + offset.x;
    const float top = m_innerContainer->getTopEdge() + offset.y;
    const float bottom = m_innerContainer->getBottomEdge() + offset.y;
    Vec2 amount;
    if (left > m_boundary.left)
        amount.x = m_boundary.left - left;
    else if (right < m_boundary.right)
        amount.x = m_boundary.right - right;
    if (top < m_boundary.top)
        amount.y = m_boundary.top - top;
    else if (bottom > m_boundary.bottom)
        amount.y = m_boundary.bottom - bottom;
    return amount;
}

bool ScrollView::isOutOfBoundaryVertically() const {
    return m_innerContainer->getTopEdge() < m_boundary.top || m_innerContainer->getBottomEdge() > m_boundary.bottom;
}

bool ScrollView::isOutOfBoundaryHorizontally() const {
    return m_innerContainer->getLeftEdge() > m_boundary.left || m_innerContainer->getRightEdge() < m_boundary.right;
}

void ScrollView::fireScrollEvent(EventType type) {
    // Copies: a callback may set another one.
    if (const ScrollEventCallback callback = m_scrollEventCallback)
        callback(this, type);
    if (const GenericEventCallback callback = m_genericEventCallback)
        callback(this, static_cast<int>(type));
}

// Touches

bool ScrollView::onTouchBegan(Touch* touch, Event* event) {
    const bool claimed = Layout::onTouchBegan(touch, event);
    if (m_hit && m_inertia.running)
        touch->forbidClick();
    if (m_hit && !m_intercepting)
        handlePress(touch);
    return claimed;
}

void ScrollView::onTouchMoved(Touch* touch, Event* event) {
    Layout::onTouchMoved(touch, event);
    if (!m_intercepting)
        handleMove(touch);
}

void ScrollView::onTouchEnded(Touch* touch, Event* event) {
    Layout::onTouchEnded(touch, event);
    if (!m_intercepting)
        handleRelease(touch);
    m_intercepting = false;
}

void ScrollView::onTouchCancelled(Touch* touch, Event* event) {
    Layout::onTouchCancelled(touch, event);
    if (!m_intercepting)
        handleRelease(touch);
    m_intercepting = false;
}

void ScrollView::interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) {
    if (!isTouchEnabled()) {
        Layout::interceptChildTouch(type, sender, touch);
        return;
    }
    switch (type) {
    case TouchEventType::BEGAN:
        m_intercepting = true;
        m_touchStartPoint = touch->getLocation();
        handlePress(touch);
        break;
    case TouchEventType::MOVED:
        if (m_direction == Direction::NONE)
            break;
        if (computeDragDistance(sender->getTouchStartPoint(), touch->getLocation()) > m_behavior.childTouchThreshold)
            touch->forbidClick();
        if (!touch->mayClick()) { // also when the finger comes back
            sender->setPressed(false);
            handleMove(touch);
        }
        break;
    case TouchEventType::ENDED:
    case TouchEventType::CANCELLED:
        handleRelease(touch);
        if (sender->consumesTouches())
            m_intercepting = false;
        break;
    }
}

float ScrollView::computeDragDistance(const Vec2& from, const Vec2& to) const {
    const Vec2 points = alongDirection(to - from);
    const GLView* view = m_director->getOpenGLView();
    return Vec2(points.x * view->getScaleX(), points.y * view->getScaleY()).length() /
           static_cast<float>(Device::getDotsPerInch());
}

Vec2 ScrollView::alongDirection(const Vec2& vector) const {
    return {m_direction == Direction::VERTICAL ? 0 : vector.x, m_direction == Direction::HORIZONTAL ? 0 : vector.y};
}

void ScrollView::stopMoving() {
    m_inertia.running = false;
    m_bounce.running = false;
    m_glide = Vec2();
    m_innerContainer->setEnabled(true);
}

bool ScrollView::followScroll(const EventScroll& event) {
    const Size& inner = m_innerContainer->getContentSize();
    const bool isFull = inner.width > m_contentSize.width || inner.height > m_contentSize.height;
    if (!isFull || !isEnabled())
        return false;
    // A notch goes as far as in the desktop's own lists. The content moves against the wheel, and a view that only
    // scrolls sideways has no other use for an ordinary one.
    const Vec2& notches = event.getWay();
    const bool isSideways = m_direction == Direction::HORIZONTAL && notches.x == 0;
    const Vec2 way = alongDirection({-(isSideways ? notches.y : notches.x) * std::pow(m_contentSize.width, 2.0f / 3),
                                     notches.y * std::pow(m_contentSize.height, 2.0f / 3)});
    if (event.getKind() == EventScroll::Kind::WHEEL) {
        const Vec2 glide = m_glide;
        stopMoving();
        m_glide = glide + way;
        return true;
    }
    stopMoving();
    if (event.getKind() == EventScroll::Kind::FINGERS)
        scrollChildren(way.x, way.y);
    else
        startInertia(way);
    return true;
}

void ScrollView::reveal(const Widget& widget) {
    const Size& size = widget.getContentSize();
    const Vec2 low = convertToNodeSpace(widget.convertToWorldSpace(Vec2()));
    const Vec2 high = convertToNodeSpace(widget.convertToWorldSpace(Vec2(size.width, size.height)));
    const auto findWay = [](float start, float end, float length) {
        return end > length ? length - end : start < 0 ? std::min(-start, length - end) : 0;
    };
    stopMoving();
    m_glide =
        alongDirection({findWay(low.x, high.x, m_contentSize.width), findWay(low.y, high.y, m_contentSize.height)});
}

void ScrollView::handlePress(Touch*) {
    stopMoving();
    m_dragHistory.begin(utils::getTimeInMilliseconds());
    forEachScrollBar([](ScrollViewBar& bar) { bar.noteTouchDown(); });
}

void ScrollView::handleMove(Touch* touch) {
    if (!m_hitCamera)
        return;
    Vec3 current;
    Vec3 previous;
    if (!hitTest(touch->getLocation(), m_hitCamera, &current) ||
        !hitTest(touch->getPreviousLocation(), m_hitCamera, &previous))
        return;
    const Vec2 delta(current.x - previous.x, current.y - previous.y);
    scrollChildren(delta.x, delta.y);
    m_dragHistory.add(delta, utils::getTimeInMilliseconds());
}

void ScrollView::handleRelease(Touch*) {
    startBounceOrInertia();
    forEachScrollBar([](ScrollViewBar& bar) { bar.noteTouchUp(); });
}

void ScrollView::startBounceOrInertia() {
    if (!startBounceBack() && m_behavior.inertia)
        startInertia(m_dragHistory.computeVelocity(utils::getTimeInMilliseconds()));
}

bool ScrollView::scrollChildren(float dx, float dy) {
    Vec2 step = alongDirection({dx, dy});
    const bool bounces = m_behavior.bounce;
    if (bounces && isOutOfBoundaryHorizontally())
        step.x /= 2;
    if (bounces && isOutOfBoundaryVertically())
        step.y /= 2;

    const float toBottom = m_boundary.bottom - m_innerContainer->getBottomEdge();
    const float toTop = m_boundary.top - m_innerContainer->getTopEdge();
    const float toLeft = m_boundary.left - m_innerContainer->getLeftEdge();
    const float toRight = m_boundary.right - m_innerContainer->getRightEdge();
    const bool reachesBottom = step.y > 0 && step.y >= toBottom;
    const bool reachesTop = step.y < 0 && step.y <= toTop;
    const bool reachesLeft = step.x > 0 && step.x >= toLeft;
    const bool reachesRight = step.x < 0 && step.x <= toRight;
    if (!bounces && (reachesBottom || reachesTop))
        step.y = reachesBottom ? toBottom : toTop;
    if (!bounces && (reachesLeft || reachesRight))
        step.x = reachesLeft ? toLeft : toRight;
    shiftInnerContainer(step);

    if (step != Vec2())
        fireScrollEvent(EventType::SCROLLING);
    if (reachesBottom)
        fireScrollEvent(EventType::REACHED_BOTTOM);
    if (reachesTop)
        fireScrollEvent(EventType::REACHED_TOP);
    if (reachesLeft)
        fireScrollEvent(EventType::REACHED_LEFT);
    if (reachesRight)
        fireScrollEvent(EventType::REACHED_RIGHT);
    return !((reachesBottom || reachesTop) && (reachesLeft || reachesRight));
}

// Inertia and bounce

void ScrollView::update(float seconds) {
    if (m_glide != Vec2())
        stepGlide(seconds);
    else if (m_inertia.running)
        stepInertia(seconds);
    else if (m_bounce.running)
        stepBounceBack(seconds);
}

void ScrollView::stepGlide(float seconds) {
    const bool isNearlyThere = m_glide.length() < 1;
    const Vec2 step = isNearlyThere ? m_glide : m_glide * (1 - std::exp(-seconds / GLIDE_TIME));
    m_glide = m_glide - step;
    const Vec2 before = m_innerContainer->getPosition();
    scrollChildren(step.x, step.y);
    if (m_innerContainer->getPosition() == before && seconds > 0)
        m_glide = Vec2(); // the content ends here
}

void ScrollView::startInertia(const Vec2& speed) {
    const Vec2 velocity = alongDirection(speed);
    if (velocity == Vec2())
        return;
    m_inertia.running = true;
    m_inertia.startVelocity = {std::clamp(velocity.x, -MAX_INERTIA_SPEED, MAX_INERTIA_SPEED),
                               std::clamp(velocity.y, -MAX_INERTIA_SPEED, MAX_INERTIA_SPEED)};
    m_inertia.duration = m_inertia.startVelocity.length() / INERTIA_DECELERATION;
    m_inertia.elapsed = 0;
}

void ScrollView::stepInertia(float seconds) {
    m_inertia.elapsed += seconds;
    if (isOutOfBoundaryVertically() || isOutOfBoundaryHorizontally())
        m_inertia.elapsed += seconds * OUT_OF_BOUNDARY_BRAKE;
    const float progress = m_inertia.elapsed / m_inertia.duration;
    if (progress >= 1) {
        stopMoving();
        startBounceBack();
        return;
    }
    const Vec2 velocity = m_inertia.startVelocity * (1 - easeOutQuart(progress));
    m_innerContainer->setEnabled(velocity.length() < HITTABLE_SPEED);
    Vec2 displacement = velocity * seconds;
    if (!m_behavior.bounce) {
        const Vec2 excess = outOfBoundaryAmount(displacement);
        if (excess != Vec2()) {
            displacement += excess;
            stopMoving();
        }
    }
    shiftInnerContainer(displacement);
}

bool ScrollView::startBounceBack() {
    if (!m_behavior.bounce)
        return false;
    const Vec2 distance = outOfBoundaryAmount({0, 0});
    if (distance == Vec2())
        return false;
    m_bounce = {true, m_innerContainer->getPosition(), distance, 0};
    return true;
}

void ScrollView::stepBounceBack(float seconds) {
    m_bounce.elapsed += seconds;
    const float progress = m_bounce.elapsed / BOUNCE_DURATION;
    if (progress >= 1) {
        m_bounce.running = false;
        placeInnerContainer(m_bounce.startPosition + m_bounce.distance);
        return;
    }
    const Vec2 way = m_bounce.distance * easeOutQuint(progress);
    placeInnerContainer(m_bounce.startPosition + way);
    if (way.x != 0)
        fireScrollEvent(way.x > 0 ? EventType::BOUNCING_RIGHT : EventType::BOUNCING_LEFT);
    if (way.y != 0)
        fireScrollEvent(way.y > 0 ? EventType::BOUNCING_TOP : EventType::BOUNCING_BOTTOM);
}

// Scroll bars

template <typename Operation>
void ScrollView::forEachScrollBar(Operation operation) const {
    for (const auto& bar : {m_verticalScrollBar, m_horizontalScrollBar})
        if (bar)
            operation(*bar);
}

void ScrollView::createScrollBars() {
    if (m_direction != Direction::HORIZONTAL && !m_verticalScrollBar) {
        m_verticalScrollBar = ScrollViewBar::create(this, Direction::VERTICAL);
        addProtectedChild(m_verticalScrollBar, SCROLL_BAR_Z_ORDER);
    }
    if (m_direction != Direction::VERTICAL && !m_horizontalScrollBar) {
        m_horizontalScrollBar = ScrollViewBar::create(this, Direction::HORIZONTAL);
        addProtectedChild(m_horizontalScrollBar, SCROLL_BAR_Z_ORDER);
    }
}

void ScrollView::removeScrollBars() {
    forEachScrollBar([this](ScrollViewBar& bar) { removeProtectedChild(&bar); });
    m_verticalScrollBar = nullptr;
    m_horizontalScrollBar = nullptr;
}

void ScrollView::setScrollBarThickness(float thickness) {
    forEachScrollBar([thickness](ScrollViewBar& bar) { bar.setThickness(thickness); });
}

void ScrollView::setScrollBarAutoHide(bool autoHide) {
    forEachScrollBar([autoHide](ScrollViewBar& bar) { bar.setAutoHide(autoHide); });
}

// Duplication

Widget* ScrollView::createEmptyClone() const {
    return create();
}

void ScrollView::copyOwnProperties(Widget* model) {
    const auto* view = dynamic_cast<ScrollView*>(model);
    if (!view)
        return;
    Layout::copyOwnProperties(model);
    setDirection(view->m_direction);
    resizeInnerContainer(view->m_innerContainer->getContentSize());
    m_boundary = view->m_boundary;
    m_behavior = view->m_behavior;
    m_dragHistory = view->m_dragHistory;
    m_inertia = view->m_inertia;
    m_bounce = view->m_bounce;
    m_scrollEventCallback = view->m_scrollEventCallback;
    m_genericEventCallback = view->m_genericEventCallback;
    if (m_verticalScrollBar && view->m_verticalScrollBar)
        m_verticalScrollBar->copyLook(*view->m_verticalScrollBar);
    if (m_horizontalScrollBar && view->m_horizontalScrollBar)
        m_horizontalScrollBar->copyLook(*view->m_horizontalScrollBar);
}

} // namespace engine::ui
