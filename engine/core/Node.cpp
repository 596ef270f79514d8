#include "engine/core/Node.h"

#include "engine/core/AffineTransform.h"
#include "engine/core/ChildLifeCycle.h"
#include "engine/core/Component.h"
#include "engine/core/ComponentContainer.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/NodePath.h"
#include "engine/core/Scene.h"
#include "engine/core/Touch.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/GLProgramState.h"

#include <algorithm>

namespace engine {

namespace {

/// The callback may replace itself: a copy runs.
void call(const std::function<void()>& callback) {
    if (const std::function<void()> running = callback)
        running();
}

constexpr std::uint8_t multiplyChannels(std::uint8_t own, std::uint8_t parent) {
    return static_cast<std::uint8_t>(own * parent / 255);
}

} // namespace

Node* Node::create() {
    auto node = makeRef<Node>();
    return node->init() ? node.autorelease() : nullptr;
}

Node::Node() : m_director(Director::getInstance()) {}

// May run after the director's end, so it keeps to the services that the node holds itself.
Node::~Node() {
    for (Node* child : m_children)
        if (child->m_parent == this) // else it found another one since this node was removed
            child->m_parent = nullptr;
    Node::removeAllComponents();
    m_componentContainer.reset();
    leaveServices();
}

std::string Node::getDescription() const {
    return "<Node | Tag = " + std::to_string(m_tag);
}

// Order

bool Node::nodeZOrderLess(const Node* left, const Node* right) {
    const int leftZ = left->getLocalZOrder();
    const int rightZ = right->getLocalZOrder();
    return leftZ != rightZ ? leftZ < rightZ : left->m_orderOfArrival < right->m_orderOfArrival;
}

int Node::nextOrderOfArrival() {
    static int s_globalOrderOfArrival = 1;
    return s_globalOrderOfArrival++;
}

void Node::setLocalZOrder(int localZOrder) {
    if (m_localZOrder == localZOrder)
        return;
    if (m_parent)
        m_parent->reorderChild(this, localZOrder); // stores it, too
    else
        m_localZOrder = localZOrder;
    m_eventDispatcher->setDirtyForNode(this);
}

void Node::setGlobalZOrder(float globalZOrder) {
    if (m_globalZOrder == globalZOrder)
        return;
    m_globalZOrder = globalZOrder;
    m_eventDispatcher->setDirtyForNode(this);
}

void Node::reorderChild(Node* child, int localZOrder) {
    m_reorderChildDirty = true;
    child->m_orderOfArrival = nextOrderOfArrival();
    child->m_localZOrder = localZOrder;
}

void Node::sortAllChildren() {
    if (m_reorderChildDirty) {
        std::sort(m_children.begin(), m_children.end(), nodeZOrderLess);
        m_reorderChildDirty = false;
    }
}

// Geometry

void Node::setScaleX(float scaleX) {
    if (m_localTransform.setScaleX(scaleX))
        markMoved();
}

void Node::setScaleY(float scaleY) {
    if (m_localTransform.setScaleY(scaleY))
        markMoved();
}

void Node::setScaleZ(float scaleZ) {
    if (m_localTransform.setScaleZ(scaleZ))
        markMoved();
}

void Node::setScale(float scale) {
    if (m_localTransform.setScale({scale, scale, scale}))
        markMoved();
}

void Node::setScale(float scaleX, float scaleY) {
    if (m_localTransform.setScale({scaleX, scaleY, m_localTransform.getScale().z}))
        markMoved();
}

void Node::setPosition(float x, float y) {
    if (m_localTransform.setPosition({x, y})) {
        m_usingNormalizedPosition = false;
        markMoved();
    }
}

void Node::getPosition(float* x, float* y) const {
    *x = getPositionX();
    *y = getPositionY();
}

void Node::setPositionZ(float z) {
    if (m_localTransform.setPositionZ(z))
        markMoved();
}

void Node::setPosition3D(const Vec3& position) {
    setPositionZ(position.z);
    setPosition(position.x, position.y);
}

Vec3 Node::getPosition3D() const {
    const Vec2& position = m_localTransform.getPosition();
    return {position.x, position.y, m_localTransform.getPositionZ()};
}

void Node::setNormalizedPosition(const Vec2& position) {
    if (m_normalizedPosition.equals(position))
        return;
    m_normalizedPosition = position;
    m_usingNormalizedPosition = true;
    m_normalizedPositionDirty = true;
    markMoved();
}

void Node::setSkewX(float degrees) {
    if (m_localTransform.setSkewX(degrees))
        markMoved();
}

void Node::setSkewY(float degrees) {
    if (m_localTransform.setSkewY(degrees))
        markMoved();
}

void Node::setRotation(float degrees) {
    if (m_localTransform.setRotation(degrees))
        markMoved();
}

void Node::setRotationSkewX(float degrees) {
    if (m_localTransform.setRotationSkewX(degrees))
        markMoved();
}

void Node::setRotationSkewY(float degrees) {
    if (m_localTransform.setRotationSkewY(degrees))
        markMoved();
}

void Node::setRotation3D(const Vec3& degrees) {
    if (m_localTransform.setRotation3D(degrees))
        markMoved();
}

void Node::setRotationQuat(const Quaternion& rotation) {
    m_localTransform.setRotationQuat(rotation);
    markMoved();
}

void Node::setAnchorPoint(const Vec2& anchorPoint) {
    if (m_anchorPoint.equals(anchorPoint))
        return;
    m_anchorPoint = anchorPoint;
    updateAnchorPointInPoints();
}

void Node::setIgnoreAnchorPointForPosition(bool ignore) {
    if (m_localTransform.setPlacedByCorner(ignore))
        markMoved();
}

void Node::setContentSize(const Size& contentSize) {
    if (m_contentSize.equals(contentSize))
        return;
    m_contentSize = contentSize;
    m_contentSizeDirty = true;
    updateAnchorPointInPoints();
}

void Node::updateAnchorPointInPoints() {
    m_localTransform.setAnchor({m_contentSize.width * m_anchorPoint.x, m_contentSize.height * m_anchorPoint.y});
    markMoved();
}

void Node::setVisible(bool visible) {
    if (m_visible == visible)
        return;
    m_visible = visible;
    m_verticesDirty = true;
    if (visible)
        markMoved(); // its ancestors may have moved while visits passed it over
}

Rect Node::getBoundingBox() const {
    return rectApplyAffineTransform(Rect(Vec2(), m_contentSize), getNodeToParentAffineTransform());
}

// Children

void Node::addChild(Node* child) {
    addChild(child, child->m_localZOrder, child->m_name);
}

void Node::addChild(Node* child, int localZOrder) {
    addChild(child, localZOrder, child->m_name);
}

void Node::addChild(Node* child, int localZOrder, int tag) {
    appendChild(child, localZOrder);
    child->setTag(tag);
    welcomeChild(child);
}

void Node::addChild(Node* child, int localZOrder, const std::string& name) {
    appendChild(child, localZOrder);
    child->setName(name);
    welcomeChild(child);
}

void Node::appendChild(Node* child, int localZOrder) {
    if (m_children.empty())
        m_children.reserve(4);
    m_transformUpdated = true;
    m_reorderChildDirty = true;
    m_children.pushBack(child);
    child->m_localZOrder = localZOrder;
}

void Node::welcomeChild(Node* child) {
    child->setParent(this);
    child->m_orderOfArrival = nextOrderOfArrival();
    if (m_running) {
        ChildLifeCycle(*this).enterLate(child);
        if (child->m_parent != this)
            return;
    }
    // Only the new child needs them, unless this node's own values date from an earlier parent.
    if (m_cascadeColorEnabled) {
        if (m_displayedColor == computeDisplayedColor(getCascadedColor()))
            child->updateDisplayedColor(m_displayedColor);
        else
            updateCascadeColor();
    }
    if (m_cascadeOpacityEnabled) {
        if (m_displayedOpacity == multiplyChannels(m_realOpacity, getCascadedOpacity()))
            child->updateDisplayedOpacity(m_displayedOpacity);
        else
            updateCascadeOpacity();
    }
}

Node* Node::getChildByTag(int tag) const {
    const auto found =
        std::find_if(m_children.begin(), m_children.end(), [tag](const Node* child) { return child->m_tag == tag; });
    return found == m_children.end() ? nullptr : *found;
}

Node* Node::getChildByName(const std::string& name) const {
    const std::size_t hash = std::hash<std::string>()(name);
    const auto found = std::find_if(m_children.begin(), m_children.end(), [&](const Node* child) {
        return child->m_hashOfName == hash && child->m_name == name;
    });
    return found == m_children.end() ? nullptr : *found;
}

void Node::enumerateChildren(const std::string& path, std::function<bool(Node*)> callback) const {
    NodePath(path).search(*this, callback);
}

std::ptrdiff_t Node::getChildrenCount() const {
    return static_cast<std::ptrdiff_t>(m_children.size());
}

void Node::setParent(Node* parent) {
    m_parent = parent;
    markMoved();
}

Scene* Node::getScene() const {
    if (!m_parent)
        return nullptr;
    Node* root = m_parent;
    while (root->m_parent)
        root = root->m_parent;
    return dynamic_cast<Scene*>(root);
}

void Node::removeFromParentAndCleanup(bool cleanup) {
    if (m_parent)
        m_parent->removeChild(this, cleanup);
}

void Node::removeChild(Node* child, bool cleanup) {
    ChildLifeCycle(*this).remove(m_children, child, cleanup);
}

void Node::removeChildByTag(int tag, bool cleanup) {
    if (Node* child = getChildByTag(tag))
        removeChild(child, cleanup);
}

void Node::removeChildByName(const std::string& name, bool cleanup) {
    if (Node* child = getChildByName(name))
        removeChild(child, cleanup);
}

void Node::removeAllChildrenWithCleanup(bool cleanup) {
    ChildLifeCycle(*this).removeAll(m_children, cleanup);
}

// Labels for the application

void Node::setName(const std::string& name) {
    m_name = name;
    m_hashOfName = std::hash<std::string>()(name);
}

void Node::setUserObject(Ref* userObject) {
    m_userObject = userObject;
}

// Life cycle

void Node::setOnEnterTransitionDidFinishCallback(std::function<void()> callback) {
    m_onEnterTransitionDidFinishCallback = std::move(callback);
}

void Node::setOnExitTransitionDidStartCallback(std::function<void()> callback) {
    m_onExitTransitionDidStartCallback = std::move(callback);
}

void Node::onEnter() {
    call(m_onEnterCallback);
    if (m_componentContainer && !m_componentContainer->isEmpty())
        m_componentContainer->onEnter();
    m_isTransitionFinished = false;
    ChildLifeCycle(*this).enterAll(m_children);
    resume();
    m_running = true;
}

void Node::onEnterTransitionDidFinish() {
    call(m_onEnterTransitionDidFinishCallback);
    m_isTransitionFinished = true;
    ChildLifeCycle(*this).callAll(m_children, &Node::onEnterTransitionDidFinish);
}

void Node::onExitTransitionDidStart() {
    call(m_onExitTransitionDidStartCallback);
    ChildLifeCycle(*this).callAll(m_children, &Node::onExitTransitionDidStart);
}

void Node::onExit() {
    call(m_onExitCallback);
    if (m_componentContainer && !m_componentContainer->isEmpty())
        m_componentContainer->onExit();
    pause();
    m_running = false;
    ChildLifeCycle(*this).exitAll(m_children);
}

void Node::cleanup() {
    stopAllActions();
    unscheduleAllCallbacks();
    ChildLifeCycle(*this).callAll(m_children, &Node::cleanup);
}

// Drawing

void Node::draw() {
    draw(m_director->getRenderer(), m_modelViewTransform, FLAG_TRANSFORM_DIRTY);
}

void Node::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (!m_visible)
        return;
    const std::uint32_t flags = applyParentTransform(parentTransform, parentFlags);
    m_director->pushMatrix(MatrixStackType::MODEL_VIEW, m_modelViewTransform);
    std::size_t next = 0;
    if (!m_children.empty()) {
        sortAllChildren();
        next = visitChildrenBehind(m_children, renderer, flags);
    }
    if (isVisibleToCurrentCamera())
        draw(renderer, m_modelViewTransform, flags);
    visitChildrenFrom(m_children, next, renderer, flags);
    m_director->popMatrix(MatrixStackType::MODEL_VIEW);
}

void Node::visit() {
    const Mat4 parentTransform = m_director->getMatrix(MatrixStackType::MODEL_VIEW);
    visit(m_director->getRenderer(), parentTransform, FLAG_TRANSFORM_DIRTY);
}

std::size_t Node::visitChildrenBehind(const Vector<Node*>& children, Renderer* renderer, std::uint32_t flags) {
    std::size_t index = 0;
    for (; index < children.size() && children[index]->m_localZOrder < 0; ++index)
        children[index]->visit(renderer, m_modelViewTransform, flags);
    return index;
}

void Node::visitChildrenFrom(const Vector<Node*>& children, std::size_t index, Renderer* renderer,
                             std::uint32_t flags) {
    for (; index < children.size(); ++index)
        children[index]->visit(renderer, m_modelViewTransform, flags);
}

std::uint32_t Node::applyParentTransform(const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (m_usingNormalizedPosition && m_parent &&
        (m_normalizedPositionDirty || (parentFlags & FLAG_CONTENT_SIZE_DIRTY) != 0)) {
        const Size& parentSize = m_parent->getContentSize();
        m_localTransform.setPosition(
            {m_normalizedPosition.x * parentSize.width, m_normalizedPosition.y * parentSize.height});
        m_normalizedPositionDirty = false;
        markMoved();
    }
    std::uint32_t flags = parentFlags;
    if (m_transformUpdated)
        flags |= FLAG_TRANSFORM_DIRTY;
    if (m_contentSizeDirty)
        flags |= FLAG_CONTENT_SIZE_DIRTY;
    if ((flags & FLAGS_DIRTY_MASK) != 0)
        m_modelViewTransform = transform(parentTransform);
    m_transformUpdated = false;
    m_contentSizeDirty = false;
    return flags;
}

Mat4 Node::transform(const Mat4& parentTransform) const {
    return parentTransform * getNodeToParentTransform();
}

void Node::updateTransform() {
    for (Node* child : m_children)
        child->updateTransform();
}

void Node::setGLProgramState(GLProgramState* programState) {
    m_glProgramState = programState;
}

void Node::setGLProgram(GLProgram* program) {
    if (program != getGLProgram())
        setGLProgramState(program ? GLProgramState::getForProgram(program) : nullptr);
}

GLProgram* Node::getGLProgram() const {
    return m_glProgramState ? m_glProgramState->getGLProgram() : nullptr;
}

void Node::setCameraMask(unsigned short mask, bool applyToChildren) {
    m_cameraMask = mask;
    if (applyToChildren)
        for (Node* child : m_children)
            child->setCameraMask(mask, true);
}

bool Node::isVisibleToCurrentCamera() const {
    const Camera* camera = Camera::visitingCamera;
    return !camera || (camera->getCameraFlag() & m_cameraMask) != 0;
}

void Node::update(float seconds) {
    if (m_componentContainer && !m_componentContainer->isEmpty())
        m_componentContainer->visit(seconds);
}

// Transforms

AffineTransform Node::getNodeToParentAffineTransform() const {
    AffineTransform transform;
    affineTransformFromMat4(getNodeToParentTransform().m, &transform);
    return transform;
}

Mat4 Node::getNodeToParentTransform(Node* ancestor) const {
    Mat4 transform = getNodeToParentTransform();
    for (const Node* node = m_parent; node && node != ancestor; node = node->m_parent)
        transform = node->getNodeToParentTransform() * transform;
    return transform;
}

AffineTransform Node::getNodeToParentAffineTransform(Node* ancestor) const {
    AffineTransform transform = getNodeToParentAffineTransform();
    for (const Node* node = m_parent; node && node != ancestor; node = node->m_parent)
        transform = affineTransformConcat(transform, node->getNodeToParentAffineTransform());
    return transform;
}

void Node::setNodeToParentTransform(const Mat4& transform) {
    m_localTransform.setMatrix(transform);
    markMoved();
}

AffineTransform Node::getParentToNodeAffineTransform() const {
    AffineTransform transform;
    affineTransformFromMat4(getParentToNodeTransform().m, &transform);
    return transform;
}

AffineTransform Node::getNodeToWorldAffineTransform() const {
    return getNodeToParentAffineTransform(nullptr);
}

Mat4 Node::getWorldToNodeTransform() const {
    return getNodeToWorldTransform().getInverse();
}

AffineTransform Node::getWorldToNodeAffineTransform() const {
    return affineTransformInvert(getNodeToWorldAffineTransform());
}

Vec2 Node::convertToNodeSpace(const Vec2& worldPoint) const {
    Vec3 point;
    getWorldToNodeTransform().transformVector(worldPoint.x, worldPoint.y, 0, 1, &point);
    return {point.x, point.y};
}

Vec2 Node::convertToWorldSpace(const Vec2& nodePoint) const {
    Vec3 point;
    getNodeToWorldTransform().transformVector(nodePoint.x, nodePoint.y, 0, 1, &point);
    return {point.x, point.y};
}

Vec2 Node::convertTouchToNodeSpace(Touch* touch) const {
    return convertToNodeSpace(touch->getLocation());
}

// Components

Component* Node::getComponent(const std::string& name) const {
    return m_componentContainer ? m_componentContainer->get(name) : nullptr;
}

bool Node::addComponent(Component* component) {
    if (!m_componentContainer)
        m_componentContainer = std::make_unique<ComponentContainer>(this);
    return m_componentContainer->add(component);
}

bool Node::removeComponent(const std::string& name) {
    return m_componentContainer && m_componentContainer->remove(name);
}

bool Node::removeComponent(Component* component) {
    return m_componentContainer && m_componentContainer->remove(component);
}

void Node::removeAllComponents() {
    if (m_componentContainer)
        m_componentContainer->removeAll();
}

// Colour and opacity

void Node::setOpacity(std::uint8_t opacity) {
    m_realOpacity = m_displayedOpacity = opacity;
    updateCascadeOpacity();
}

void Node::updateCascadeOpacity() {
    updateDisplayedOpacity(getCascadedOpacity());
}

std::uint8_t Node::getCascadedOpacity() const {
    return m_parent && m_parent->isCascadeOpacityEnabled() ? m_parent->getDisplayedOpacity() : 255;
}

void Node::updateDisplayedOpacity(std::uint8_t parentOpacity) {
    m_displayedOpacity = multiplyChannels(m_realOpacity, parentOpacity);
    updateColor();
    if (m_cascadeOpacityEnabled)
        for (Node* child : m_children)
            child->updateDisplayedOpacity(m_displayedOpacity);
}

void Node::setCascadeOpacityEnabled(bool enabled) {
    if (m_cascadeOpacityEnabled == enabled)
        return;
    m_cascadeOpacityEnabled = enabled;
    if (enabled)
        updateCascadeOpacity();
    else
        disableCascadeOpacity();
}

void Node::disableCascadeOpacity() {
    m_displayedOpacity = m_realOpacity;
    for (Node* child : m_children)
        child->updateDisplayedOpacity(255);
}

void Node::setColor(const Color3B& color) {
    m_realColor = m_displayedColor = color;
    updateCascadeColor();
}

void Node::updateCascadeColor() {
    updateDisplayedColor(getCascadedColor());
}

Color3B Node::getCascadedColor() const {
    return m_parent && m_parent->isCascadeColorEnabled() ? m_parent->getDisplayedColor() : Color3B::WHITE;
}

Color3B Node::computeDisplayedColor(const Color3B& parentColor) const {
    return {multiplyChannels(m_realColor.r, parentColor.r), multiplyChannels(m_realColor.g, parentColor.g),
            multiplyChannels(m_realColor.b, parentColor.b)};
}

void Node::updateDisplayedColor(const Color3B& parentColor) {
    m_displayedColor = computeDisplayedColor(parentColor);
    updateColor();
    if (m_cascadeColorEnabled)
        for (Node* child : m_children)
            child->updateDisplayedColor(m_displayedColor);
}

void Node::setCascadeColorEnabled(bool enabled) {
    if (m_cascadeColorEnabled == enabled)
        return;
    m_cascadeColorEnabled = enabled;
    if (enabled)
        updateCascadeColor();
    else
        disableCascadeColor();
}

void Node::disableCascadeColor() {
    for (Node* child : m_children)
        child->updateDisplayedColor(Color3B::WHITE);
}

Color4B Node::getVertexColor() const {
    Color4B color(m_displayedColor);
    color.a = m_displayedOpacity;
    if (isOpacityModifyRGB()) {
        const float factor = static_cast<float>(m_displayedOpacity) / 255;
        color.r = static_cast<std::uint8_t>(static_cast<float>(color.r) * factor);
        color.g = static_cast<std::uint8_t>(static_cast<float>(color.g) * factor);
        color.b = static_cast<std::uint8_t>(static_cast<float>(color.b) * factor);
    }
    return color;
}

} // namespace engine
