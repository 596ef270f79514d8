#include "engine/core/Node.h"

#include "engine/core/AffineTransform.h"
#include "engine/core/Component.h"
#include "engine/core/ComponentContainer.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/NodePath.h"
#include "engine/core/Scene.h"
#include "engine/core/Touch.h"
#include "engine/core/actions/Action.h"
#include "engine/core/actions/ActionManager.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/GLProgramState.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace engine {

namespace {

constexpr float RADIANS_PER_DEGREE = 0.017453292f;
constexpr float DEGREES_PER_RADIAN = 57.29578f;

/// The x axis after a counterclockwise turn.
Vec2 directionOf(float degrees) {
    float sine = 0;
    float cosine = 1;
    if (degrees != 0)
        sincosf(degrees * RADIANS_PER_DEGREE, &sine, &cosine);
    return {cosine, sine};
}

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

Node::Node()
    : m_director(Director::getInstance()),
      m_scheduler(m_director->getScheduler()),
      m_actionManager(m_director->getActionManager()),
      m_eventDispatcher(m_director->getEventDispatcher()) {}

// May run after the director's end, so it keeps to the services that the node holds itself.
Node::~Node() {
    for (Node* child : m_children)
        if (child->m_parent == this) // else it found another one since this node was removed
            child->m_parent = nullptr;
    Node::removeAllComponents();
    m_componentContainer.reset();
    m_actionManager->removeAllActionsFromTarget(this);
    m_scheduler->unscheduleAllForTarget(this);
    m_eventDispatcher->removeListenersForNode(this);
}

bool Node::init() {
    return true;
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
    m_localZOrder = localZOrder;
    if (m_parent)
        m_parent->reorderChild(this, localZOrder);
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
    if (m_scaleX != scaleX) {
        m_scaleX = scaleX;
        markTransformDirty();
    }
}

void Node::setScaleY(float scaleY) {
    if (m_scaleY != scaleY) {
        m_scaleY = scaleY;
        markTransformDirty();
    }
}

void Node::setScaleZ(float scaleZ) {
    if (m_scaleZ != scaleZ) {
        m_scaleZ = scaleZ;
        markTransformDirty();
    }
}

void Node::setScale(float scale) {
    if (m_scaleX != scale || m_scaleY != scale || m_scaleZ != scale) {
        m_scaleX = m_scaleY = m_scaleZ = scale;
        markTransformDirty();
    }
}

void Node::setScale(float scaleX, float scaleY) {
    if (m_scaleX != scaleX || m_scaleY != scaleY) {
        m_scaleX = scaleX;
        m_scaleY = scaleY;
        markTransformDirty();
    }
}

void Node::setPosition(const Vec2& position) {
    setPosition(position.x, position.y);
}

void Node::setPosition(float x, float y) {
    if (m_position.x == x && m_position.y == y)
        return;
    m_position = Vec2(x, y);
    m_usingNormalizedPosition = false;
    markTransformDirty();
}

void Node::getPosition(float* x, float* y) const {
    *x = m_position.x;
    *y = m_position.y;
}

void Node::setPositionX(float x) {
    setPosition(x, m_position.y);
}

void Node::setPositionY(float y) {
    setPosition(m_position.x, y);
}

void Node::setPositionZ(float z) {
    if (m_positionZ != z) {
        m_positionZ = z;
        markTransformDirty();
    }
}

void Node::setPosition3D(const Vec3& position) {
    setPositionZ(position.z);
    setPosition(position.x, position.y);
}

Vec3 Node::getPosition3D() const {
    return {m_position.x, m_position.y, m_positionZ};
}

void Node::setNormalizedPosition(const Vec2& position) {
    if (m_normalizedPosition.equals(position))
        return;
    m_normalizedPosition = position;
    m_usingNormalizedPosition = true;
    m_normalizedPositionDirty = true;
    markTransformDirty();
}

void Node::setSkewX(float skewX) {
    if (m_skewX != skewX) {
        m_skewX = skewX;
        markTransformDirty();
    }
}

void Node::setSkewY(float skewY) {
    if (m_skewY != skewY) {
        m_skewY = skewY;
        markTransformDirty();
    }
}

void Node::setAnchorPoint(const Vec2& anchorPoint) {
    if (m_anchorPoint.equals(anchorPoint))
        return;
    m_anchorPoint = anchorPoint;
    updateAnchorPointInPoints();
}

void Node::setContentSize(const Size& contentSize) {
    if (m_contentSize.equals(contentSize))
        return;
    m_contentSize = contentSize;
    m_contentSizeDirty = true;
    updateAnchorPointInPoints();
}

void Node::updateAnchorPointInPoints() {
    m_anchorPointInPoints = Vec2(m_contentSize.width * m_anchorPoint.x, m_contentSize.height * m_anchorPoint.y);
    markTransformDirty();
}

void Node::setIgnoreAnchorPointForPosition(bool ignore) {
    if (m_ignoreAnchorPointForPosition != ignore) {
        m_ignoreAnchorPointForPosition = ignore;
        markTransformDirty();
    }
}

void Node::setVisible(bool visible) {
    if (m_visible == visible)
        return;
    m_visible = visible;
    m_verticesDirty = true;
    if (visible)
        markTransformDirty(); // its ancestors may have moved while visits passed it over
}

void Node::setRotation(float degrees) {
    if (m_rotationZ_X == degrees)
        return;
    m_rotationZ_X = m_rotationZ_Y = degrees;
    markRotationDirty();
}

void Node::setRotationSkewX(float degrees) {
    if (m_rotationZ_X != degrees) {
        m_rotationZ_X = degrees;
        markRotationDirty();
    }
}

void Node::setRotationSkewY(float degrees) {
    if (m_rotationZ_Y != degrees) {
        m_rotationZ_Y = degrees;
        markRotationDirty();
    }
}

void Node::setRotation3D(const Vec3& degrees) {
    if (getRotation3D() == degrees)
        return;
    m_rotationX = degrees.x;
    m_rotationY = degrees.y;
    m_rotationZ_X = m_rotationZ_Y = degrees.z;
    markRotationDirty();
}

Vec3 Node::getRotation3D() const {
    return {m_rotationX, m_rotationY, m_rotationZ_X};
}

void Node::setRotationQuat(const Quaternion& rotation) {
    m_rotationQuat = rotation;
    m_rotationQuatDirty = false;
    updateRotation3D();
}

const Quaternion& Node::getRotationQuat() const {
    if (m_rotationQuatDirty) {
        updateRotationQuat();
        m_rotationQuatDirty = false;
    }
    return m_rotationQuat;
}

void Node::markRotationDirty() {
    m_rotationQuatDirty = true;
    markTransformDirty();
}

void Node::updateRotationQuat() const {
    // Different z angles are applied to the matrix, which a quaternion can't express.
    const float z = m_rotationZ_X == m_rotationZ_Y ? -m_rotationZ_X : 0;
    const float halfX = m_rotationX * 0.5f * RADIANS_PER_DEGREE;
    const float halfY = m_rotationY * 0.5f * RADIANS_PER_DEGREE;
    const float halfZ = z * 0.5f * RADIANS_PER_DEGREE;
    const float cx = std::cos(halfX);
    const float sx = std::sin(halfX);
    const float cy = std::cos(halfY);
    const float sy = std::sin(halfY);
    const float cz = std::cos(halfZ);
    const float sz = std::sin(halfZ);
    m_rotationQuat = Quaternion(sx * cy * cz - cx * sy * sz, cx * sy * cz + sx * cy * sz, cx * cy * sz - sx * sy * cz,
                                cx * cy * cz + sx * sy * sz);
}

void Node::updateRotation3D() {
    const auto [x, y, z, w] = m_rotationQuat;
    m_rotationX = std::atan2(2 * (w * x + y * z), 1 - 2 * (x * x + y * y)) * DEGREES_PER_RADIAN;
    m_rotationY = std::asin(std::clamp(2 * (w * y - z * x), -1.0f, 1.0f)) * DEGREES_PER_RADIAN;
    m_rotationZ_X = m_rotationZ_Y = -std::atan2(2 * (w * z + x * y), 1 - 2 * (y * y + z * z)) * DEGREES_PER_RADIAN;
    markTransformDirty();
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
        enterLateChild(child);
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
    markTransformDirty();
}

Scene* Node::getScene() const {
    if (!m_parent)
        return nullptr;
    Node* root = m_parent;
    while (root->m_parent)
        root = root->m_parent;
    return dynamic_cast<Scene*>(root);
}

void Node::removeFromParent() {
    removeFromParentAndCleanup(true);
}

void Node::removeFromParentAndCleanup(bool cleanup) {
    if (m_parent)
        m_parent->removeChild(this, cleanup);
}

void Node::removeChild(Node* child, bool cleanup) {
    removeFromList(m_children, child, cleanup);
}

void Node::removeChildByTag(int tag, bool cleanup) {
    if (Node* child = getChildByTag(tag))
        removeChild(child, cleanup);
}

void Node::removeChildByName(const std::string& name, bool cleanup) {
    if (Node* child = getChildByName(name))
        removeChild(child, cleanup);
}

void Node::removeAllChildren() {
    removeAllChildrenWithCleanup(true);
}

void Node::removeAllChildrenWithCleanup(bool cleanup) {
    removeAllFromList(m_children, cleanup);
}

void Node::removeFromList(Vector<Node*>& children, Node* child, bool cleanup) {
    if (!children.contains(child))
        return;
    dismissChild(child, cleanup);
    children.eraseObject(child);
}

void Node::removeAllFromList(Vector<Node*>& children, bool cleanup) {
    while (!children.empty()) {
        // The children stay in the list until all have left, so that their callbacks find each other.
        const Vector<Node*> leaving = children;
        for (Node* child : leaving)
            if (child->m_parent == this)
                dismissChild(child, cleanup);
        Vector<Node*> added;
        for (Node* child : children)
            if (child->m_parent == this)
                added.pushBack(child);
        children = std::move(added);
    }
}

void Node::dismissChild(Node* child, bool cleanup) {
    std::ignore = RefPtr<Node>(child).autorelease(); // see `removeChild`
    leaveChild(child);
    if (child->m_parent != this)
        return; // its own callbacks have removed it already, or moved it elsewhere
    if (cleanup)
        child->cleanup();
    child->setParent(nullptr);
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
    enterChildren(m_children);
    resume();
    m_running = true;
}

void Node::onEnterTransitionDidFinish() {
    call(m_onEnterTransitionDidFinishCallback);
    m_isTransitionFinished = true;
    callChildren(m_children, &Node::onEnterTransitionDidFinish);
}

void Node::onExitTransitionDidStart() {
    call(m_onExitTransitionDidStartCallback);
    callChildren(m_children, &Node::onExitTransitionDidStart);
}

void Node::onExit() {
    call(m_onExitCallback);
    if (m_componentContainer && !m_componentContainer->isEmpty())
        m_componentContainer->onExit();
    pause();
    m_running = false;
    exitChildren(m_children);
}

void Node::cleanup() {
    m_actionManager->removeAllActionsFromTarget(this);
    m_scheduler->unscheduleAllForTarget(this);
    callChildren(m_children, &Node::cleanup);
}

void Node::enterChildren(const Vector<Node*>& children) {
    // Children that a callback adds to a node that isn't running yet wait for this loop: repeat until none came.
    Vector<Node*> entered;
    do {
        entered = children;
        for (Node* child : entered)
            if (child->m_parent == this)
                enterChild(child);
    } while (!std::equal(entered.begin(), entered.end(), children.begin(), children.end()));
}

void Node::exitChildren(const Vector<Node*>& children) {
    const Vector<Node*> exiting = children;
    for (Node* child : exiting) {
        if (child->m_parent == this && child->m_running && !child->m_enteringOrExiting) {
            child->m_enteringOrExiting = true;
            child->onExit();
            child->m_enteringOrExiting = false;
            enterWhereMoved(child);
        }
    }
}

void Node::callChildren(const Vector<Node*>& children, void (Node::*operation)()) {
    const Vector<Node*> called = children;
    for (Node* child : called)
        if (child->m_parent == this)
            (child->*operation)();
}

void Node::enterChild(Node* child) {
    if (child->m_running || child->m_enteringOrExiting)
        return;
    const bool wasRunning = m_running; // not yet, where this node enters with all its children
    child->m_enteringOrExiting = true;
    child->onEnter();
    child->m_enteringOrExiting = false;
    // Its callbacks may have taken it out of the running tree, alone or together with this node.
    const Node* parent = child->m_parent;
    const bool stays = parent == this ? m_running == wasRunning : parent && parent->m_running;
    if (!stays)
        leaveChild(child);
}

void Node::leaveChild(Node* child) {
    if (!child->m_running || child->m_enteringOrExiting)
        return;
    child->m_enteringOrExiting = true;
    child->onExitTransitionDidStart();
    child->onExit();
    child->m_enteringOrExiting = false;
    enterWhereMoved(child);
}

void Node::enterLateChild(Node* child) {
    if (child->m_enteringOrExiting)
        return; // whoever called it sees to the rest
    enterChild(child);
    if (child->m_parent == this && child->m_running && m_isTransitionFinished)
        child->onEnterTransitionDidFinish();
}

void Node::enterWhereMoved(Node* child) {
    Node* parent = child->m_parent;
    if (parent && parent != this && parent->m_running)
        parent->enterLateChild(child);
}

// Drawing

void Node::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {}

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
        m_position = Vec2(m_normalizedPosition.x * parentSize.width, m_normalizedPosition.y * parentSize.height);
        m_normalizedPositionDirty = false;
        markTransformDirty();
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

// Services

void Node::setEventDispatcher(EventDispatcher* dispatcher) {
    if (m_eventDispatcher != dispatcher) {
        m_eventDispatcher->removeListenersForNode(this);
        m_eventDispatcher = dispatcher;
    }
}

void Node::setActionManager(ActionManager* actionManager) {
    if (m_actionManager != actionManager) {
        stopAllActions();
        m_actionManager = actionManager;
    }
}

void Node::setScheduler(Scheduler* scheduler) {
    if (m_scheduler != scheduler) {
        unscheduleAllCallbacks();
        m_scheduler = scheduler;
    }
}

Action* Node::runAction(Action* action) {
    m_actionManager->addAction(action, this, !m_running);
    return action;
}

void Node::stopAllActions() {
    m_actionManager->removeAllActionsFromTarget(this);
}

void Node::scheduleUpdate() {
    m_scheduler->scheduleUpdate(this, 0, !m_running);
}

void Node::unscheduleUpdate() {
    m_scheduler->unscheduleUpdate(this);
}

void Node::schedule(ScheduleSelector selector) {
    schedule(selector, 0);
}

void Node::schedule(ScheduleSelector selector, float interval) {
    m_scheduler->schedule(selector, this, interval, REPEAT_FOREVER, 0, !m_running);
}

void Node::scheduleOnce(ScheduleSelector selector, float delay) {
    m_scheduler->schedule(selector, this, 0, 0, delay, !m_running);
}

void Node::schedule(const std::function<void(float)>& callback, const std::string& key) {
    schedule(callback, 0, key);
}

void Node::schedule(const std::function<void(float)>& callback, float interval, const std::string& key) {
    schedule(callback, interval, REPEAT_FOREVER, 0, key);
}

void Node::schedule(const std::function<void(float)>& callback, float interval, unsigned int repeat, float delay,
                    const std::string& key) {
    m_scheduler->schedule(callback, this, interval, repeat, delay, !m_running, key);
}

void Node::scheduleOnce(const std::function<void(float)>& callback, float delay, const std::string& key) {
    schedule(callback, 0, 0, delay, key);
}

void Node::unschedule(ScheduleSelector selector) {
    m_scheduler->unschedule(selector, this);
}

void Node::unschedule(const std::string& key) {
    m_scheduler->unschedule(key, this);
}

void Node::unscheduleAllCallbacks() {
    m_scheduler->unscheduleAllForTarget(this);
}

bool Node::isScheduled(const std::string& key) const {
    return m_scheduler->isScheduled(key, const_cast<Node*>(this)); // only a key there
}

void Node::resume() {
    m_scheduler->resumeTarget(this);
    m_actionManager->resumeTarget(this);
    m_eventDispatcher->resumeListenersForNode(this);
}

void Node::pause() {
    m_scheduler->pauseTarget(this);
    m_actionManager->pauseTarget(this);
    m_eventDispatcher->pauseListenersForNode(this);
}

void Node::update(float seconds) {
    if (m_componentContainer && !m_componentContainer->isEmpty())
        m_componentContainer->visit(seconds);
}

// Transforms

const Mat4& Node::getNodeToParentTransform() const {
    if (m_transformDirty) {
        computeTransform();
        m_transformDirty = false;
    }
    return m_transform;
}

void Node::computeTransform() const {
    const Vec2 anchor = m_anchorPointInPoints;
    const Vec2 scaledAnchor(anchor.x * m_scaleX, anchor.y * m_scaleY);
    const bool skewed = m_skewX != 0 || m_skewY != 0;

    Vec2 pivot = m_position;
    if (m_ignoreAnchorPointForPosition)
        pivot += anchor;
    if (skewed)
        pivot += scaledAnchor; // the skew moves the anchor back below

    // translation x rotation x move to the anchor x scale, without the multiplications by 0 and 1
    if (m_rotationX == 0 && m_rotationY == 0) {
        const Vec2 x = directionOf(-m_rotationZ_Y);
        const Vec2 y = m_rotationZ_X == m_rotationZ_Y ? x : directionOf(-m_rotationZ_X);
        float* m = m_transform.m;
        MathUtil::setColumn(m, 0, x.x * m_scaleX, x.y * m_scaleX, 0, 0);
        MathUtil::setColumn(m, 1, -y.y * m_scaleY, y.x * m_scaleY, 0, 0);
        MathUtil::setColumn(m, 2, 0, 0, m_scaleZ, 0);
        MathUtil::setColumn(m, 3, pivot.x - x.x * scaledAnchor.x + y.y * scaledAnchor.y,
                            pivot.y - x.y * scaledAnchor.x - y.x * scaledAnchor.y, m_positionZ, 1);
    } else {
        computeTransform3D(pivot, scaledAnchor);
    }

    if (skewed) {
        Mat4 skew;
        skew.m[1] = std::tan(m_skewY * RADIANS_PER_DEGREE);
        skew.m[4] = std::tan(m_skewX * RADIANS_PER_DEGREE);
        m_transform.multiply(skew);
        float* m = m_transform.m;
        m[12] -= m[0] * anchor.x + m[4] * anchor.y;
        m[13] -= m[1] * anchor.x + m[5] * anchor.y;
    }
}

void Node::computeTransform3D(const Vec2& pivot, const Vec2& scaledAnchor) const {
    Mat4::createRotation(getRotationQuat(), &m_transform);
    float* m = m_transform.m;
    if (m_rotationZ_X != m_rotationZ_Y) {
        const Vec2 x = directionOf(-m_rotationZ_Y);
        const Vec2 y = directionOf(-m_rotationZ_X);
        for (float* column = m; column != m + 12; column += 4) {
            const Vec2 axis(column[0], column[1]);
            column[0] = x.x * axis.x - y.y * axis.y;
            column[1] = x.y * axis.x + y.x * axis.y;
        }
    }
    m[12] = pivot.x - m[0] * scaledAnchor.x - m[4] * scaledAnchor.y;
    m[13] = pivot.y - m[1] * scaledAnchor.x - m[5] * scaledAnchor.y;
    m[14] = m_positionZ - m[2] * scaledAnchor.x - m[6] * scaledAnchor.y;
    for (int row = 0; row < 3; ++row) {
        m[row] *= m_scaleX;
        m[4 + row] *= m_scaleY;
        m[8 + row] *= m_scaleZ;
    }
}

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
    m_transform = transform;
    m_transformDirty = false;
    m_transformUpdated = true;
    m_verticesDirty = true;
    m_inverseDirty = true;
}

const Mat4& Node::getParentToNodeTransform() const {
    if (m_inverseDirty) {
        m_inverse = getNodeToParentTransform().getInverse();
        m_inverseDirty = false;
    }
    return m_inverse;
}

AffineTransform Node::getParentToNodeAffineTransform() const {
    AffineTransform transform;
    affineTransformFromMat4(getParentToNodeTransform().m, &transform);
    return transform;
}

Mat4 Node::getNodeToWorldTransform() const {
    return getNodeToParentTransform(nullptr);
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

void Node::setOpacityModifyRGB(bool modify) {}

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

bool isScreenPointInRect(const Vec2& screenPoint, const Camera* camera, const Mat4& worldToLocal, const Rect& rect,
                         Vec3* hitPoint) {
    if (!camera || rect.size.width <= 0 || rect.size.height <= 0)
        return false;
    const auto toLocal = [&](float depth) {
        const Vec3 world = camera->unproject(Vec3(screenPoint.x, screenPoint.y, depth));
        Vec3 local;
        worldToLocal.transformVector(world.x, world.y, world.z, 1, &local);
        return local;
    };
    const Vec3 nearPoint = toLocal(-1);
    const Vec3 direction = toLocal(1) - nearPoint;

    // The rectangle lies in the plane z = 0 of its space.
    if (direction.z == 0)
        return false;
    const Vec3 hit = nearPoint + direction * (-nearPoint.z / direction.z);
    if (hitPoint)
        *hitPoint = hit;
    return rect.containsPoint(Vec2(hit.x, hit.y));
}

} // namespace engine
