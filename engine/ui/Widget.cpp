#include "engine/ui/Widget.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventFocus.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Touch.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutComponent.h"

namespace engine::ui {

namespace {

Widget* widgetWithFocus = nullptr;

/// Past a plain node, the search goes on two levels up: a widget that holds a plain node doesn't count as the ancestor
/// of the widgets in there.
const Widget* findAncestorWidget(const Node* node) {
    const Node* parent = node->getParent();
    while (parent) {
        if (const auto* widget = dynamic_cast<const Widget*>(parent))
            return widget;
        const Node* skipped = parent->getParent();
        parent = skipped ? skipped->getParent() : nullptr;
    }
    return nullptr;
}

bool areAncestorsVisible(const Node* node) {
    for (const Node* parent = node->getParent(); parent; parent = parent->getParent())
        if (!parent->isVisible())
            return false;
    return true;
}

} // namespace

Widget* Widget::create() {
    auto widget = makeRef<Widget>();
    return widget->init() ? widget.autorelease() : nullptr;
}

Widget::Widget() = default;

Widget::~Widget() {
    Widget::setTouchEnabled(false);
    if (widgetWithFocus == this)
        widgetWithFocus = nullptr;
}

bool Widget::init() {
    if (!ProtectedNode::init())
        return false;
    createRenderers();
    setActiveLook(true);
    setAnchorPoint({0.5f, 0.5f});
    setUseRendererSize(true);
    return true;
}

std::string Widget::getDescription() const {
    return "Widget";
}

void Widget::onEnter() {
    refitToParent();
    ProtectedNode::onEnter();
}

void Widget::onExit() {
    unscheduleAllCallbacks();
    ProtectedNode::onExit();
}

void Widget::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (m_visible) {
        refreshRenderers();
        ProtectedNode::visit(renderer, parentTransform, parentFlags);
    }
}

// Touches

void Widget::setTouchEnabled(bool enabled) {
    if (enabled == isTouchEnabled())
        return;
    if (!enabled) {
        m_eventDispatcher->removeEventListener(m_touchListener);
        m_touchListener = nullptr;
        return;
    }
    m_touchListener = EventListenerTouchOneByOne::create();
    m_touchListener->setConsumesTouches(true);
    m_touchListener->onTouchBegan = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
    m_touchListener->onTouchMoved = [this](Touch* touch, Event* event) { onTouchMoved(touch, event); };
    m_touchListener->onTouchEnded = [this](Touch* touch, Event* event) { onTouchEnded(touch, event); };
    m_touchListener->onTouchCancelled = [this](Touch* touch, Event* event) { onTouchCancelled(touch, event); };
    m_touchListener->wouldClaim = [this](Touch* touch) {
        return isTouchedAt(touch->getLocation(), Camera::visitingCamera);
    };
    m_eventDispatcher->addListenerWithNodePriority(m_touchListener, this);
}

bool Widget::consumesTouches() const {
    return m_touchListener && m_touchListener->consumesTouches();
}

bool Widget::hitTest(const Vec2& point, const Camera* camera, Vec3* hitPoint) const {
    const Rect rect(0, 0, m_contentSize.width, m_contentSize.height);
    return isScreenPointInRect(point, camera, getWorldToNodeTransform(), rect, hitPoint);
}

bool Widget::canBeTouched() const {
    return m_visible && m_enabled && areAncestorsEnabled() && areAncestorsVisible(this);
}

bool Widget::areAncestorsEnabled() const {
    for (const Widget* ancestor = findAncestorWidget(this); ancestor; ancestor = findAncestorWidget(ancestor))
        if (!ancestor->m_enabled)
            return false;
    return true;
}

bool Widget::isInsideClippingAncestors(const Vec2& point, const Camera* camera) const {
    const auto* ancestor = dynamic_cast<const Widget*>(m_parent);
    while (ancestor) {
        const auto* layout = dynamic_cast<const Layout*>(ancestor);
        if (layout && layout->isClippingEnabled() && !layout->hitTest(point, camera, nullptr))
            return false;
        ancestor = dynamic_cast<const Widget*>(ancestor->m_parent);
    }
    return true;
}

bool Widget::isTouchedAt(const Vec2& point, const Camera* camera) const {
    return canBeTouched() && hitTest(point, camera, nullptr) && isInsideClippingAncestors(point, camera);
}

bool Widget::onTouchBegan(Touch* touch, Event*) {
    const Vec2 point = touch->getLocation();
    m_hit = isTouchedAt(point, Camera::visitingCamera);
    if (!m_hit)
        return false;
    m_touchStartPoint = point;
    m_hitCamera = Camera::visitingCamera;
    setPressed(true);
    if (m_passesTouchesToParent)
        passTouchToParent(TouchEventType::BEGAN, this, touch);
    reportTouch(TouchEventType::BEGAN);
    return true;
}

void Widget::onTouchMoved(Touch* touch, Event*) {
    setPressed(touch->mayClick() && hitTest(touch->getLocation(), m_hitCamera, nullptr));
    if (m_passesTouchesToParent)
        passTouchToParent(TouchEventType::MOVED, this, touch);
    reportTouch(TouchEventType::MOVED);
}

void Widget::onTouchEnded(Touch* touch, Event*) {
    if (m_passesTouchesToParent)
        passTouchToParent(TouchEventType::ENDED, this, touch);
    // Only now: an ancestor may have taken the touch over and ended the press.
    const bool wasPressed = m_pressed;
    setPressed(false);
    if (wasPressed)
        dispatchReleaseEvent();
    else
        dispatchCancelEvent();
}

void Widget::onTouchCancelled(Touch*, Event*) {
    setPressed(false);
    dispatchCancelEvent();
}

void Widget::passTouchToParent(TouchEventType type, Widget* sender, Touch* touch) {
    if (const RefPtr<Widget> parent = dynamic_cast<Widget*>(m_parent)) {
        parent->m_hitCamera = m_hitCamera;
        parent->interceptChildTouch(type, sender, touch);
        parent->m_hitCamera = nullptr;
    }
}

void Widget::interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) {
    passTouchToParent(type, sender, touch);
}

void Widget::reportTouch(TouchEventType type) {
    // A copy, here and below: the callback may set another one.
    if (const TouchCallback callback = m_touchCallback)
        callback(this, type);
}

void Widget::dispatchReleaseEvent() {
    reportTouch(TouchEventType::ENDED);
    if (const ClickCallback callback = m_clickCallback)
        callback(this);
}

void Widget::dispatchCancelEvent() {
    reportTouch(TouchEventType::CANCELLED);
}

// Looks

void Widget::setEnabled(bool enabled) {
    m_enabled = enabled;
    setActiveLook(enabled);
}

void Widget::setActiveLook(bool active) {
    m_activeLook = active;
    if (active) {
        m_pressState = PressState::NORMAL;
        onPressStateNormal();
    } else {
        onPressStateDisabled();
    }
}

void Widget::setPressed(bool pressed) {
    m_pressed = pressed;
    if (!m_activeLook) {
        onPressStateDisabled();
        return;
    }
    const PressState state = pressed ? PressState::PRESSED : PressState::NORMAL;
    if (m_pressState == state)
        return;
    m_pressState = state;
    if (pressed)
        onPressStatePressed();
    else
        onPressStateNormal();
}

void Widget::reapplyColorAndOpacity() {
    setColor(getColor());
    setOpacity(getOpacity());
}

GLProgramState* Widget::plainProgramState() {
    return GLProgramState::getForProgramName(BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP);
}

GLProgramState* Widget::grayProgramState() {
    return GLProgramState::getForProgramName(BuiltInProgram::UI_GRAY_SCALE);
}

void Widget::setFlippedX(bool flipped) {
    const float scale = getScaleX();
    m_flippedX = flipped;
    setScaleX(scale);
}

void Widget::setFlippedY(bool flipped) {
    const float scale = getScaleY();
    m_flippedY = flipped;
    setScaleY(scale);
}

void Widget::setScaleX(float scaleX) {
    ProtectedNode::setScaleX(m_flippedX ? -scaleX : scaleX);
}

float Widget::getScaleX() const {
    return m_flippedX ? -ProtectedNode::getScaleX() : ProtectedNode::getScaleX();
}

void Widget::setScaleY(float scaleY) {
    ProtectedNode::setScaleY(m_flippedY ? -scaleY : scaleY);
}

float Widget::getScaleY() const {
    return m_flippedY ? -ProtectedNode::getScaleY() : ProtectedNode::getScaleY();
}

void Widget::setScale(float scale) {
    setScale(scale, scale);
    setScaleZ(scale);
}

void Widget::setScale(float scaleX, float scaleY) {
    setScaleX(scaleX);
    setScaleY(scaleY);
}

// Size

void Widget::setContentSize(const Size& contentSize) {
    ProtectedNode::setContentSize(contentSize);
    m_customSize = contentSize;
    if (m_usesRendererSize)
        m_contentSize = getRendererSize();
    onSizeChanged();
}

void Widget::setUseRendererSize(bool useRendererSize) {
    if (m_usesRendererSize != useRendererSize) {
        m_usesRendererSize = useRendererSize;
        refitToParent();
    }
}

void Widget::setSizePercent(const Vec2& fractions) {
    Size size = m_customSize;
    if (m_running && m_parent) {
        const Size& parentSize = m_parent->getContentSize();
        size = Size(parentSize.width * fractions.x, parentSize.height * fractions.y);
    }
    setContentSize(m_usesRendererSize ? getRendererSize() : size);
    m_customSize = size;
}

void Widget::applyRendererSize(const Size& rendererSize) {
    setContentSize(m_usesRendererSize ? rendererSize : m_customSize);
}

void Widget::refitToParent() {
    applyRendererSize(getRendererSize());
}

void Widget::onSizeChanged() {
    const Vector<Node*> children = m_children; // a list's callback may change them
    for (Node* child : children)
        if (auto* widget = dynamic_cast<Widget*>(child))
            widget->refitToParent();
}

float Widget::getLeftEdge() const {
    return getPositionX() - m_anchorPoint.x * m_contentSize.width;
}

float Widget::getBottomEdge() const {
    return getPositionY() - m_anchorPoint.y * m_contentSize.height;
}

float Widget::getRightEdge() const {
    return getLeftEdge() + m_contentSize.width;
}

float Widget::getTopEdge() const {
    return getBottomEdge() + m_contentSize.height;
}

// Layout

void Widget::setLayoutParameter(LayoutParameter* parameter) {
    if (parameter) {
        m_layoutParameterKind = parameter->getKind();
        m_layoutParameters[static_cast<std::size_t>(m_layoutParameterKind)] = parameter;
    }
}

LayoutParameter* Widget::getLayoutParameter() const {
    return m_layoutParameters[static_cast<std::size_t>(m_layoutParameterKind)];
}

LayoutComponent* Widget::obtainLayoutComponent() {
    if (Component* component = getComponent(LayoutComponent::NAME))
        return static_cast<LayoutComponent*>(component);
    LayoutComponent* component = LayoutComponent::create();
    addComponent(component);
    return component;
}

// Focus

Widget* Widget::focusedWidget() {
    return widgetWithFocus;
}

void Widget::announceFocusChange(Widget* losing, Widget* gaining) {
    if (losing && !losing->m_focused)
        losing = widgetWithFocus;
    if (losing == gaining)
        return;
    if (losing)
        losing->m_focused = false;
    if (gaining) {
        gaining->m_focused = true;
        widgetWithFocus = gaining;
    }
    EventFocus event(losing, gaining);
    Director::getInstance()->getEventDispatcher()->dispatchEvent(&event);
}

Widget* Widget::findNextFocus(FocusDirection direction, Widget* current) {
    const bool isLayout = dynamic_cast<Layout*>(current);
    if (!m_focused && !isLayout)
        return current;
    if (auto* parent = dynamic_cast<Layout*>(m_parent))
        return parent->findNextFocus(direction, current);
    return isLayout && current != this ? current->findNextFocus(direction, current) : current;
}

// Duplication

Widget* Widget::duplicate() {
    Widget* clone = createEmptyClone();
    clone->copyPropertiesFrom(this);
    clone->cloneChildrenFrom(this);
    return clone;
}

Widget* Widget::createEmptyClone() const {
    return create();
}

void Widget::copyPropertiesFrom(Widget* model) {
    setEnabled(model->m_enabled);
    setVisible(model->isVisible());
    setActiveLook(model->m_activeLook);
    setTouchEnabled(model->isTouchEnabled());
    setLocalZOrder(model->getLocalZOrder());
    setTag(model->getTag());
    setName(model->getName());
    m_usesRendererSize = model->m_usesRendererSize;
    setContentSize(model->m_contentSize);
    m_customSize = model->m_customSize;
    setPosition(model->getPosition());
    setAnchorPoint(model->getAnchorPoint());
    setScaleX(model->getScaleX());
    setScaleY(model->getScaleY());
    setRotation(model->getRotation());
    setRotationSkewX(model->getRotationSkewX());
    setRotationSkewY(model->getRotationSkewY());
    setFlippedX(model->isFlippedX());
    setFlippedY(model->isFlippedY());
    setColor(model->getColor());
    setOpacity(model->getOpacity());
    m_touchCallback = model->m_touchCallback;
    m_clickCallback = model->m_clickCallback;
    m_focused = model->m_focused;
    m_focusEnabled = model->m_focusEnabled;
    m_passesTouchesToParent = model->m_passesTouchesToParent;

    copyOwnProperties(model);
    for (const RefPtr<LayoutParameter>& parameter : model->m_layoutParameters)
        if (parameter)
            setLayoutParameter(parameter->duplicate());
    m_layoutParameterKind = model->m_layoutParameterKind;
}

void Widget::cloneChildrenFrom(Widget* model) {
    for (Node* child : model->getChildren())
        if (auto* widget = dynamic_cast<Widget*>(child))
            addChild(widget->duplicate());
}

} // namespace engine::ui
