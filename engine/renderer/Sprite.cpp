#include "engine/renderer/Sprite.h"

#include "engine/core/Director.h"
#include "engine/platform/Image.h"
#include "engine/renderer/Animation.h"
#include "engine/renderer/AnimationCache.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/PixelGrid.h"
#include "engine/renderer/PolygonInfo.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/SpriteBatchNode.h"
#include "engine/renderer/SpriteFrame.h"
#include "engine/renderer/SpriteFrameCache.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureAtlas.h"
#include "engine/renderer/TextureCache.h"

#include <array>
#include <utility>

namespace engine {

namespace {

template <typename Initialiser>
Sprite* createSprite(Initialiser initialise) {
    auto sprite = makeRef<Sprite>();
    return initialise(*sprite) ? sprite.autorelease() : nullptr;
}

Texture2D* getWhiteTexture() {
    static const std::string KEY = "/engine_2x2_white_image";
    TextureCache* cache = Director::getInstance()->getTextureCache();
    if (Texture2D* texture = cache->getTextureForKey(KEY))
        return texture;
    std::array<unsigned char, 2 * 2 * 4> pixels;
    pixels.fill(0xFF);
    const auto image = makeRef<Image>();
    image->initWithRawData(pixels.data(), pixels.size(), 2, 2, 8, false);
    return cache->addImage(image, KEY);
}

Rect wholeOf(const Texture2D& texture) {
    return {Vec2(), texture.getContentSize()};
}

} // namespace

Sprite* Sprite::create() {
    return createSprite([](Sprite& sprite) { return sprite.init(); });
}

Sprite* Sprite::create(const std::string& filename) {
    return createSprite([&](Sprite& sprite) { return sprite.initWithFile(filename); });
}

Sprite* Sprite::createWithTexture(Texture2D* texture) {
    return createSprite([=](Sprite& sprite) { return sprite.initWithTexture(texture); });
}

Sprite* Sprite::createWithTexture(Texture2D* texture, const Rect& rect, bool rotated) {
    return createSprite([&](Sprite& sprite) { return sprite.initWithTexture(texture, rect, rotated); });
}

Sprite* Sprite::createWithSpriteFrame(SpriteFrame* spriteFrame) {
    return createSprite([=](Sprite& sprite) { return sprite.initWithSpriteFrame(spriteFrame); });
}

Sprite::Sprite() = default;

Sprite::~Sprite() = default;

// Initialisers

bool Sprite::init() {
    return initWithTexture(nullptr, Rect());
}

bool Sprite::initWithTexture(Texture2D* texture) {
    return texture && initWithTexture(texture, wholeOf(*texture));
}

bool Sprite::initWithTexture(Texture2D* texture, const Rect& rect) {
    return initWithTexture(texture, rect, false);
}

bool Sprite::initWithTexture(Texture2D* texture, const Rect& rect, bool rotated) {
    if (!Node::init())
        return false;
    m_flippedY = false;
    m_quad = {};
    setVertexColors(Color4B::WHITE);
    setAnchorPoint(Vec2(0.5f, 0.5f));
    setGLProgramState(GLProgramState::getForProgramName(BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP));
    setBatchNode(nullptr);
    setTexture(texture);
    setTextureRect(rect, rotated, rect.size);
    return true;
}

bool Sprite::initWithFile(const std::string& filename) {
    return initWithTexture(m_director->getTextureCache()->addImage(filename));
}

bool Sprite::initWithFile(const std::string& filename, const Rect& rect) {
    Texture2D* texture = m_director->getTextureCache()->addImage(filename);
    return texture && initWithTexture(texture, rect);
}

bool Sprite::initWithPolygon(const PolygonInfo& info) {
    if (!initWithFile(info.filename))
        return false;
    m_polygon = std::make_unique<PolygonInfo>(info);
    setContentSize(info.rect.size / m_director->getContentScaleFactor());
    return true;
}

bool Sprite::initWithSpriteFrame(SpriteFrame* spriteFrame) {
    if (!spriteFrame || !initWithTexture(spriteFrame->getTexture(), spriteFrame->getRect()))
        return false;
    setSpriteFrame(spriteFrame);
    return true;
}

bool Sprite::initWithSpriteFrameName(const std::string& name) {
    return initWithSpriteFrame(SpriteFrameCache::getInstance()->getSpriteFrameByName(name));
}

std::string Sprite::getDescription() const {
    const Texture2D* texture = m_textureAtlas ? m_textureAtlas->getTexture() : m_texture.get();
    return "<Sprite | Tag = " + std::to_string(getTag()) +
           ", TextureID = " + std::to_string(texture ? texture->getName() : 0) + ">";
}

// Texture

void Sprite::setTexture(Texture2D* texture) {
    if (m_batchNode)
        return;
    if (!texture)
        texture = getWhiteTexture();
    if (m_texture != texture) {
        m_texture = texture;
        updateBlendFunc();
    }
}

void Sprite::setTexture(const std::string& filename) {
    Texture2D* texture = m_director->getTextureCache()->addImage(filename);
    setTexture(texture);
    setTextureRect(texture ? wholeOf(*texture) : Rect());
}

void Sprite::updateBlendFunc() {
    const bool premultiplied = m_texture && m_texture->hasPremultipliedAlpha();
    m_blendFunc = premultiplied ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;
    setOpacityModifyRGB(premultiplied);
}

void Sprite::setTextureRect(const Rect& rect) {
    setTextureRect(rect, false, rect.size);
}

void Sprite::setTextureRect(const Rect& rect, bool rotated, const Size& untrimmedSize) {
    m_rect = rect;
    m_rectRotated = rotated;
    m_polygon = nullptr;
    setContentSize(untrimmedSize);
    setTextureCoords(rect);

    const Vec2& offset = m_unflippedOffsetPositionFromCenter;
    const Size margin = (m_contentSize - rect.size) * 0.5f;
    m_offsetPosition = Vec2(margin.width + offset.x, margin.height + (m_flippedY ? -offset.y : offset.y));
    if (m_textureAtlas)
        setDirty(true);
    else
        resetQuadVertices();
}

void Sprite::resetQuadVertices() {
    const float left = m_offsetPosition.x;
    const float bottom = m_offsetPosition.y;
    const float right = left + m_rect.size.width;
    const float top = bottom + m_rect.size.height;
    m_quad.tl.vertices = Vec3(left, top, 0);
    m_quad.bl.vertices = Vec3(left, bottom, 0);
    m_quad.tr.vertices = Vec3(right, top, 0);
    m_quad.br.vertices = Vec3(right, bottom, 0);
}

void Sprite::setTextureCoords(const Rect& rect) {
    const Texture2D* texture = m_textureAtlas ? m_textureAtlas->getTexture() : m_texture.get();
    if (!texture)
        return;
    const auto coordinate = [scale = m_director->getContentScaleFactor()](float points, int pixels) {
        return pixels > 0 ? points * scale / static_cast<float>(pixels) : 0;
    };
    const int pixelsWide = texture->getPixelsWide();
    const int pixelsHigh = texture->getPixelsHigh();
    const Size stored = m_rectRotated ? Size(rect.size.height, rect.size.width) : rect.size;
    const float left = coordinate(rect.origin.x, pixelsWide);
    const float right = coordinate(rect.origin.x + stored.width, pixelsWide);
    const float top = coordinate(rect.origin.y, pixelsHigh);
    const float bottom = coordinate(rect.origin.y + stored.height, pixelsHigh);
    if (m_rectRotated) {
        m_quad.tl.texCoords = {right, top};
        m_quad.bl.texCoords = {left, top};
        m_quad.tr.texCoords = {right, bottom};
        m_quad.br.texCoords = {left, bottom};
    } else {
        m_quad.tl.texCoords = {left, top};
        m_quad.bl.texCoords = {left, bottom};
        m_quad.tr.texCoords = {right, top};
        m_quad.br.texCoords = {right, bottom};
    }
    if (m_flippedY) {
        std::swap(m_quad.tl.texCoords, m_quad.bl.texCoords);
        std::swap(m_quad.tr.texCoords, m_quad.br.texCoords);
    }
}

void Sprite::setFlippedY(bool flipped) {
    if (m_flippedY == flipped)
        return;
    m_flippedY = flipped;
    if (m_polygon)
        for (V3F_C4B_T2F& vertex : m_polygon->vertices)
            vertex.vertices.y = m_contentSize.height - vertex.vertices.y;
    else
        setTextureRect(m_rect, m_rectRotated, Size(m_contentSize));
}

// Colour

void Sprite::setOpacityModifyRGB(bool modify) {
    if (m_opacityModifyRGB != modify) {
        m_opacityModifyRGB = modify;
        updateColor();
    }
}

void Sprite::setVertexColors(const Color4B& color) {
    m_quad.tl.colors = m_quad.bl.colors = m_quad.tr.colors = m_quad.br.colors = color;
    if (m_polygon)
        for (V3F_C4B_T2F& vertex : m_polygon->vertices)
            vertex.colors = color;
}

void Sprite::updateColor() {
    setVertexColors(getVertexColor());
    if (!m_textureAtlas)
        return;
    if (m_atlasIndex == -1)
        setDirty(true);
    else
        m_textureAtlas->updateQuad(&m_quad, m_atlasIndex);
}

// Frames

void Sprite::setSpriteFrame(SpriteFrame* spriteFrame) {
    if (!spriteFrame)
        return;
    m_spriteFrame = spriteFrame;
    m_unflippedOffsetPositionFromCenter = spriteFrame->getOffset();
    if (Texture2D* texture = spriteFrame->getTexture(); texture != m_texture)
        setTexture(texture);
    setTextureRect(spriteFrame->getRect(), spriteFrame->isRotated(), spriteFrame->getOriginalSize());
}

void Sprite::setSpriteFrame(const std::string& name) {
    setSpriteFrame(SpriteFrameCache::getInstance()->getSpriteFrameByName(name));
}

void Sprite::setDisplayFrameWithAnimationName(const std::string& name, std::ptrdiff_t frameIndex) {
    const Animation* animation = AnimationCache::getInstance()->getAnimation(name);
    if (animation && frameIndex >= 0 && frameIndex < std::ssize(animation->getFrames()))
        setSpriteFrame(animation->getFrames()[frameIndex].spriteFrame);
}

bool Sprite::isFrameDisplayed(SpriteFrame* spriteFrame) const {
    const Texture2D* texture = spriteFrame->getTexture();
    return texture && m_texture && texture->getName() == m_texture->getName() && spriteFrame->getRect() == m_rect &&
           spriteFrame->getOffset() == m_unflippedOffsetPositionFromCenter;
}

SpriteFrame* Sprite::getSpriteFrame() const {
    if (m_spriteFrame)
        return m_spriteFrame.get();
    const float scale = m_director->getContentScaleFactor();
    return SpriteFrame::createWithTexture(m_texture.get(), Rect(m_rect.origin * scale, m_rect.size * scale),
                                          m_rectRotated, m_unflippedOffsetPositionFromCenter * scale,
                                          m_contentSize * scale);
}

// Below a batch node

void Sprite::setBatchNode(SpriteBatchNode* batchNode) {
    m_batchNode = batchNode;
    if (batchNode) {
        m_transformToBatch = Mat4::IDENTITY;
        m_textureAtlas = batchNode->getTextureAtlas();
    } else {
        m_atlasIndex = -1;
        m_textureAtlas = nullptr;
        resetQuadVertices();
    }
}

void Sprite::updateTransform() {
    const auto* parent = m_parent == m_batchNode ? nullptr : static_cast<const Sprite*>(m_parent);
    m_movedInBatch = isDirty() || (parent && parent->m_movedInBatch);
    if (m_movedInBatch) {
        m_shouldBeHidden = !m_visible || (parent && parent->m_shouldBeHidden);
        if (m_shouldBeHidden) {
            m_quad.tl.vertices = m_quad.bl.vertices = m_quad.tr.vertices = m_quad.br.vertices = Vec3();
        } else {
            const Mat4& transform = getNodeToParentTransform();
            m_transformToBatch = parent ? parent->m_transformToBatch * transform : transform;
            transformQuad(m_transformToBatch);
        }
        if (m_textureAtlas && m_atlasIndex != -1)
            m_textureAtlas->updateQuad(&m_quad, m_atlasIndex);
        setDirty(false);
    }
    Node::updateTransform();
}

void Sprite::transformQuad(const Mat4& transform) {
    const float* m = transform.m;
    const auto place = [&](float x, float y) {
        return Vec3(x * m[0] + y * m[4] + m[12], x * m[1] + y * m[5] + m[13], getPositionZ());
    };
    const float left = m_offsetPosition.x;
    const float bottom = m_offsetPosition.y;
    const float right = left + m_rect.size.width;
    const float top = bottom + m_rect.size.height;
    m_quad.tl.vertices = place(left, top);
    m_quad.bl.vertices = place(left, bottom);
    m_quad.tr.vertices = place(right, top);
    m_quad.br.vertices = place(right, bottom);
}

// Children

void Sprite::addChild(Node* child, int localZOrder, int tag) {
    enterBatch(child);
    Node::addChild(child, localZOrder, tag);
}

void Sprite::addChild(Node* child, int localZOrder, const std::string& name) {
    enterBatch(child);
    Node::addChild(child, localZOrder, name);
}

void Sprite::enterBatch(Node* child) {
    if (m_batchNode) {
        m_batchNode->appendChild(static_cast<Sprite*>(child));
        setReorderChildDirtyRecursively();
    }
}

void Sprite::removeChild(Node* child, bool cleanup) {
    if (m_batchNode && child && child->getParent() == this)
        m_batchNode->removeSpriteFromAtlas(static_cast<Sprite*>(child));
    Node::removeChild(child, cleanup);
}

void Sprite::removeAllChildrenWithCleanup(bool cleanup) {
    if (m_batchNode)
        for (Node* child : m_children)
            m_batchNode->removeSpriteFromAtlas(static_cast<Sprite*>(child));
    Node::removeAllChildrenWithCleanup(cleanup);
}

void Sprite::reorderChild(Node* child, int localZOrder) {
    if (m_batchNode) {
        setReorderChildDirtyRecursively();
        m_batchNode->reorderBatch(true);
    }
    Node::reorderChild(child, localZOrder);
}

void Sprite::setReorderChildDirtyRecursively() {
    if (m_reorderChildDirty)
        return;
    m_reorderChildDirty = true;
    if (m_parent && m_parent != m_batchNode)
        static_cast<Sprite*>(m_parent)->setReorderChildDirtyRecursively();
}

void Sprite::sortAllChildren() {
    if (!m_reorderChildDirty)
        return;
    Node::sortAllChildren();
    if (m_batchNode)
        for (Node* child : m_children)
            child->sortAllChildren();
}

// Drawing

void Sprite::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    const Camera* camera = Camera::visitingCamera;
    if (!camera || (flags & FLAG_TRANSFORM_DIRTY) != 0 || camera->isViewProjectionUpdated() ||
        camera != Camera::getDefaultCamera())
        m_insideBounds = renderer->checkVisibility(transform, m_contentSize);
    if (!m_insideBounds)
        return;
    TrianglesCommand::Triangles triangles{&m_quad.tl, VertexArray::QUAD_CORNERS, 4, 6};
    if (m_polygon) {
        triangles = {m_polygon->vertices.data(), m_polygon->indices.data(), std::ssize(m_polygon->vertices),
                     std::ssize(m_polygon->indices)};
    }
    m_trianglesCommand.init(m_globalZOrder, m_texture->getName(), m_glProgramState.get(), m_blendFunc, triangles,
                            transform, flags);
    if (!m_partOfPicture && isLine(m_rect.size))
        m_trianglesCommand.setModelView(alignLine(transform, m_rect.size));
    renderer->addCommand(&m_trianglesCommand);
}

} // namespace engine
