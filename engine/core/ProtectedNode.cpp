#include "engine/core/ProtectedNode.h"

#include "engine/core/ChildLifeCycle.h"
#include "engine/core/Director.h"

#include <algorithm>

namespace engine {

ProtectedNode* ProtectedNode::create() {
    auto node = makeRef<ProtectedNode>();
    return node->init() ? node.autorelease() : nullptr;
}

ProtectedNode::~ProtectedNode() {
    for (Node* child : m_protectedChildren)
        if (child->getParent() == this)
            child->setParent(nullptr);
}

void ProtectedNode::addProtectedChild(Node* child) {
    addProtectedChild(child, child->getLocalZOrder(), child->getTag());
}

void ProtectedNode::addProtectedChild(Node* child, int localZOrder) {
    addProtectedChild(child, localZOrder, child->getTag());
}

void ProtectedNode::addProtectedChild(Node* child, int localZOrder, int tag) {
    if (m_protectedChildren.empty())
        m_protectedChildren.reserve(4);
    m_reorderProtectedChildDirty = true;
    m_protectedChildren.pushBack(child);
    child->setLocalZOrder(localZOrder);
    child->setTag(tag);
    welcomeChild(child);
}

Node* ProtectedNode::getProtectedChildByTag(int tag) const {
    const auto found = std::find_if(m_protectedChildren.begin(), m_protectedChildren.end(),
                                    [tag](const Node* child) { return child->getTag() == tag; });
    return found == m_protectedChildren.end() ? nullptr : *found;
}

void ProtectedNode::removeProtectedChild(Node* child, bool cleanup) {
    ChildLifeCycle(*this).remove(m_protectedChildren, child, cleanup);
}

void ProtectedNode::removeProtectedChildByTag(int tag, bool cleanup) {
    if (Node* child = getProtectedChildByTag(tag))
        removeProtectedChild(child, cleanup);
}

void ProtectedNode::removeAllProtectedChildren() {
    removeAllProtectedChildrenWithCleanup(true);
}

void ProtectedNode::removeAllProtectedChildrenWithCleanup(bool cleanup) {
    ChildLifeCycle(*this).removeAll(m_protectedChildren, cleanup);
}

void ProtectedNode::reorderProtectedChild(Node* child, int localZOrder) {
    m_reorderProtectedChildDirty = true;
    child->setOrderOfArrival(nextOrderOfArrival());
    child->setLocalZOrder(localZOrder);
}

void ProtectedNode::reorderChild(Node* child, int localZOrder) {
    m_reorderProtectedChildDirty = true; // it may be one of those
    Node::reorderChild(child, localZOrder);
}

void ProtectedNode::sortAllProtectedChildren() {
    if (m_reorderProtectedChildDirty) {
        std::sort(m_protectedChildren.begin(), m_protectedChildren.end(), nodeZOrderLess);
        m_reorderProtectedChildDirty = false;
    }
}

void ProtectedNode::onEnter() {
    Node::onEnter();
    ChildLifeCycle(*this).enterAll(m_protectedChildren);
}

void ProtectedNode::onEnterTransitionDidFinish() {
    Node::onEnterTransitionDidFinish();
    ChildLifeCycle(*this).callAll(m_protectedChildren, &Node::onEnterTransitionDidFinish);
}

void ProtectedNode::onExitTransitionDidStart() {
    Node::onExitTransitionDidStart();
    ChildLifeCycle(*this).callAll(m_protectedChildren, &Node::onExitTransitionDidStart);
}

void ProtectedNode::onExit() {
    Node::onExit();
    ChildLifeCycle(*this).exitAll(m_protectedChildren);
}

void ProtectedNode::cleanup() {
    Node::cleanup();
    ChildLifeCycle(*this).callAll(m_protectedChildren, &Node::cleanup);
}

void ProtectedNode::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (!m_visible)
        return;
    const std::uint32_t flags = applyParentTransform(parentTransform, parentFlags);
    m_director->pushMatrix(MatrixStackType::MODEL_VIEW, m_modelViewTransform);
    sortAllChildren();
    sortAllProtectedChildren();
    const std::size_t nextChild = visitChildrenBehind(m_children, renderer, flags);
    const std::size_t nextProtected = visitChildrenBehind(m_protectedChildren, renderer, flags);
    if (isVisibleToCurrentCamera())
        draw(renderer, m_modelViewTransform, flags);
    visitChildrenFrom(m_protectedChildren, nextProtected, renderer, flags);
    visitChildrenFrom(m_children, nextChild, renderer, flags);
    m_director->popMatrix(MatrixStackType::MODEL_VIEW);
}

void ProtectedNode::updateDisplayedOpacity(std::uint8_t parentOpacity) {
    Node::updateDisplayedOpacity(parentOpacity);
    for (Node* child : m_protectedChildren)
        child->updateDisplayedOpacity(m_displayedOpacity);
}

void ProtectedNode::updateDisplayedColor(const Color3B& parentColor) {
    Node::updateDisplayedColor(parentColor);
    for (Node* child : m_protectedChildren)
        child->updateDisplayedColor(m_displayedColor);
}

void ProtectedNode::disableCascadeOpacity() {
    Node::disableCascadeOpacity();
    for (Node* child : m_protectedChildren)
        child->updateDisplayedOpacity(255);
}

void ProtectedNode::disableCascadeColor() {
    Node::disableCascadeColor();
    for (Node* child : m_protectedChildren)
        child->updateDisplayedColor(Color3B::WHITE);
}

void ProtectedNode::setCameraMask(unsigned short mask, bool applyToChildren) {
    Node::setCameraMask(mask, applyToChildren);
    if (applyToChildren)
        for (Node* child : m_protectedChildren)
            child->setCameraMask(mask, true);
}

} // namespace engine
