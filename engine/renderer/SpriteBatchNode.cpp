#include "engine/renderer/SpriteBatchNode.h"

#include "engine/core/Director.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureAtlas.h"

#include <utility>

namespace engine {

SpriteBatchNode* SpriteBatchNode::create(Texture2D* texture, std::ptrdiff_t capacity) {
    auto batchNode = makeRef<SpriteBatchNode>();
    return batchNode->initWithTexture(texture, capacity) ? batchNode.autorelease() : nullptr;
}

SpriteBatchNode::SpriteBatchNode() = default;

SpriteBatchNode::~SpriteBatchNode() {
    for (Sprite* sprite : m_descendants)
        sprite->setBatchNode(nullptr); // others may keep it
}

bool SpriteBatchNode::init() {
    const auto texture = makeRef<Texture2D>();
    return initWithTexture(texture, 0);
}

bool SpriteBatchNode::initWithTexture(Texture2D* texture, std::ptrdiff_t capacity) {
    if (capacity == 0)
        capacity = DEFAULT_CAPACITY;
    m_textureAtlas = makeRef<TextureAtlas>();
    if (!m_textureAtlas->initWithTexture(texture, capacity))
        return false;
    updateBlendFunc();
    m_children.reserve(capacity);
    m_descendants.reserve(capacity);
    setGLProgramState(GLProgramState::getForProgramName(BuiltInProgram::POSITION_TEXTURE_COLOR));
    return true;
}

std::string SpriteBatchNode::getDescription() const {
    return "<SpriteBatchNode | tag = " + std::to_string(getTag()) + ">";
}

Texture2D* SpriteBatchNode::getTexture() const {
    return m_textureAtlas->getTexture();
}

void SpriteBatchNode::setTexture(Texture2D* texture) {
    m_textureAtlas->setTexture(texture);
    updateBlendFunc();
}

void SpriteBatchNode::updateBlendFunc() {
    m_blendFunc =
        getTexture()->hasPremultipliedAlpha() ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;
}

// Children

void SpriteBatchNode::addChild(Node* child, int localZOrder, int tag) {
    appendChild(static_cast<Sprite*>(child));
    Node::addChild(child, localZOrder, tag);
}

void SpriteBatchNode::addChild(Node* child, int localZOrder, const std::string& name) {
    appendChild(static_cast<Sprite*>(child));
    Node::addChild(child, localZOrder, name);
}

void SpriteBatchNode::removeChild(Node* child, bool cleanup) {
    if (child && child->getParent() == this) {
        removeSpriteFromAtlas(static_cast<Sprite*>(child));
        Node::removeChild(child, cleanup);
    }
}

void SpriteBatchNode::removeAllChildrenWithCleanup(bool cleanup) {
    for (Sprite* sprite : std::exchange(m_descendants, {}))
        sprite->setBatchNode(nullptr);
    m_textureAtlas->removeAllQuads();
    Node::removeAllChildrenWithCleanup(cleanup);
}

void SpriteBatchNode::reorderChild(Node* child, int localZOrder) {
    if (child->getLocalZOrder() != localZOrder)
        Node::reorderChild(child, localZOrder);
}

void SpriteBatchNode::sortAllChildren() {
    if (!m_reorderChildDirty)
        return;
    Node::sortAllChildren();
    std::ptrdiff_t curIndex = 0;
    for (Node* child : m_children) {
        child->sortAllChildren();
        updateAtlasIndex(static_cast<Sprite*>(child), &curIndex);
    }
}

void SpriteBatchNode::updateAtlasIndex(Sprite* sprite, std::ptrdiff_t* curIndex) {
    bool placed = false;
    for (Node* child : sprite->getChildren()) {
        if (!placed && child->getLocalZOrder() >= 0) {
            place(sprite, curIndex);
            placed = true;
        }
        updateAtlasIndex(static_cast<Sprite*>(child), curIndex);
    }
    if (!placed)
        place(sprite, curIndex);
}

void SpriteBatchNode::place(Sprite* sprite, std::ptrdiff_t* curIndex) {
    const std::ptrdiff_t oldIndex = sprite->getAtlasIndex();
    if (oldIndex == -1)
        return; // there was no memory for its quad
    const std::ptrdiff_t newIndex = (*curIndex)++;
    if (oldIndex != newIndex) {
        V3F_C4B_T2F_Quad* quads = m_textureAtlas->getQuads();
        std::swap(quads[oldIndex], quads[newIndex]);
        std::swap(m_descendants[oldIndex], m_descendants[newIndex]);
        m_descendants[oldIndex]->setAtlasIndex(oldIndex);
        sprite->setAtlasIndex(newIndex);
    }
}

// The atlas

bool SpriteBatchNode::growAtlas() {
    if (m_textureAtlas->resizeCapacity((m_textureAtlas->getCapacity() + 1) * 4 / 3))
        return true;
    for (Sprite* sprite : std::exchange(m_descendants, {}))
        sprite->setAtlasIndex(-1);
    return false;
}

void SpriteBatchNode::appendChild(Sprite* sprite) {
    m_reorderChildDirty = true;
    sprite->setBatchNode(this);
    sprite->setDirty(true);
    if (m_textureAtlas->getTotalQuads() < m_textureAtlas->getCapacity() || growAtlas()) {
        const std::ptrdiff_t index = std::ssize(m_descendants);
        m_descendants.push_back(sprite);
        sprite->setAtlasIndex(index);
        m_textureAtlas->insertQuad(&sprite->getQuad(), index);
    }
    for (Node* child : sprite->getChildren())
        appendChild(static_cast<Sprite*>(child));
}

void SpriteBatchNode::removeSpriteFromAtlas(Sprite* sprite) {
    const std::ptrdiff_t index = sprite->getAtlasIndex();
    if (index != -1)
        m_textureAtlas->removeQuadAtIndex(index);
    if (index != -1 && index < std::ssize(m_descendants) && m_descendants[index] == sprite) {
        m_descendants.erase(m_descendants.begin() + index);
        for (std::ptrdiff_t i = index; i < std::ssize(m_descendants); ++i)
            m_descendants[i]->setAtlasIndex(i);
    }
    sprite->setBatchNode(nullptr);
    for (Node* child : sprite->getChildren())
        removeSpriteFromAtlas(static_cast<Sprite*>(child));
}

void SpriteBatchNode::insertQuadFromSprite(Sprite* sprite, std::ptrdiff_t index) {
    sprite->setBatchNode(this);
    while (index >= m_textureAtlas->getCapacity() || m_textureAtlas->getTotalQuads() == m_textureAtlas->getCapacity()) {
        if (!growAtlas()) {
            sprite->setAtlasIndex(-1);
            return;
        }
    }
    sprite->setAtlasIndex(index);
    m_textureAtlas->insertQuad(&sprite->getQuad(), index);
    sprite->setDirty(true);
    sprite->updateTransform();
}

// Drawing

void SpriteBatchNode::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (!m_visible)
        return;
    sortAllChildren();
    const std::uint32_t flags = applyParentTransform(parentTransform, parentFlags);
    if (isVisibleToCurrentCamera())
        draw(renderer, m_modelViewTransform, flags);
}

void SpriteBatchNode::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (m_textureAtlas->getTotalQuads() == 0)
        return;
    for (Node* child : m_children)
        child->updateTransform();
    m_batchCommand.init(m_globalZOrder, getGLProgram(), m_blendFunc, m_textureAtlas, transform, flags);
    renderer->addCommand(&m_batchCommand);
}

} // namespace engine
