#include "engine/ui/Scale9Sprite.h"

#include "engine/core/Log.h"
#include "engine/renderer/BuiltInPrograms.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/SpriteBatchNode.h"
#include "engine/renderer/SpriteFrame.h"
#include "engine/renderer/SpriteFrameCache.h"
#include "engine/renderer/Texture2D.h"

#include <algorithm>
#include <tuple>
#include <utility>

namespace engine::ui {

namespace {

Rect intersect(const Rect& a, const Rect& b) {
    const float x = std::max(a.getMinX(), b.getMinX());
    const float y = std::max(a.getMinY(), b.getMinY());
    return {x, y, std::max(0.0f, std::min(a.getMaxX(), b.getMaxX()) - x),
            std::max(0.0f, std::min(a.getMaxY(), b.getMaxY()) - y)};
}

} // namespace

Scale9Sprite* Scale9Sprite::create() {
    auto sprite = makeRef<Scale9Sprite>();
    return sprite->init() ? sprite.autorelease() : nullptr;
}

Scale9Sprite* Scale9Sprite::create(const std::string& file) {
    auto sprite = makeRef<Scale9Sprite>();
    return sprite->initFromFile(file) ? sprite.autorelease() : nullptr;
}

Scale9Sprite* Scale9Sprite::createFromFrameName(const std::string& name) {
    auto sprite = makeRef<Scale9Sprite>();
    if (!sprite->initFromFrameName(name)) {
        log("Could not allocate Scale9Sprite()");
        return nullptr;
    }
    return sprite.autorelease();
}

Scale9Sprite::Scale9Sprite() {
    Node::setAnchorPoint(Vec2(0.5f, 0.5f));
}

Scale9Sprite::~Scale9Sprite() = default;

// Initialisers

bool Scale9Sprite::init() {
    return Node::init();
}

bool Scale9Sprite::initFromFile(const std::string& file, const Rect& rect, const Rect& capInsets) {
    return initWithSprite(Sprite::create(file), rect, capInsets);
}

bool Scale9Sprite::initFromFile(const Rect& capInsets, const std::string& file) {
    return initFromFile(file, Rect(), capInsets);
}

bool Scale9Sprite::initFromFrame(SpriteFrame* frame, const Rect& capInsets) {
    return initWithSprite(Sprite::createWithSpriteFrame(frame), frame->getRect(), frame->isRotated(),
                          frame->getOffset(), frame->getOriginalSize(), capInsets);
}

bool Scale9Sprite::initFromFrameName(const std::string& name, const Rect& capInsets) {
    SpriteFrame* frame = SpriteFrameCache::getInstance()->getSpriteFrameByName(name);
    return frame && initFromFrame(frame, capInsets);
}

bool Scale9Sprite::initFromBatchNode(SpriteBatchNode* batchNode, const Rect& rect, const Rect& capInsets) {
    return initFromBatchNode(batchNode, rect, false, capInsets);
}

bool Scale9Sprite::initFromBatchNode(SpriteBatchNode* batchNode, const Rect& rect, bool rotated,
                                     const Rect& capInsets) {
    return initWithSprite(Sprite::createWithTexture(batchNode->getTexture()), rect, rotated, capInsets);
}

bool Scale9Sprite::initWithSprite(Sprite* sprite, const Rect& rect, const Rect& capInsets) {
    return initWithSprite(sprite, rect, false, capInsets);
}

bool Scale9Sprite::initWithSprite(Sprite* sprite, const Rect& rect, bool rotated, const Rect& capInsets) {
    return initWithSprite(sprite, rect, rotated, Vec2(), rect.size, capInsets);
}

bool Scale9Sprite::initWithSprite(Sprite* sprite, const Rect& rect, bool rotated, const Vec2& offset,
                                  const Size& originalSize, const Rect& capInsets) {
    if (!sprite)
        return true;
    const Texture2D* texture = sprite->getTexture();
    const Rect marked =
        texture->hasNinePatchInfo() ? texture->getSpriteFrameCapInset(sprite->getSpriteFrame()) : Rect();
    m_ninePatch = marked != Rect();
    resetSprite(sprite, rect, rotated, offset, originalSize, capInsets == Rect() ? marked : capInsets);
    return true;
}

// Picture

bool Scale9Sprite::resetSprite(Sprite* sprite, const Rect& rect, bool rotated, const Rect& capInsets) {
    return resetSprite(sprite, rect, rotated, Vec2(), rect.size, capInsets);
}

bool Scale9Sprite::resetSprite(Sprite* sprite, const Rect& rect, bool rotated, const Vec2& offset,
                               const Size& originalSize, const Rect& capInsets) {
    dropSlices();
    if (sprite) {
        // The frame stays with the sprite, whatever part of it the owner shows later.
        const RefPtr<SpriteFrame> frame = sprite->getSpriteFrame();
        if (!m_wholeImage)
            m_wholeImage = sprite;
        m_wholeImage->setSpriteFrame(frame);
    }
    if (!m_wholeImage)
        return false;
    const Texture2D* texture = m_wholeImage->getTexture();
    m_blendFunc =
        texture->hasPremultipliedAlpha() ? BlendFunc::ALPHA_PREMULTIPLIED : BlendFunc::ALPHA_NON_PREMULTIPLIED;

    m_spriteRect = rect == Rect() ? Rect(Vec2(), texture->getContentSize()) : rect;
    m_rotated = rotated;
    m_offset = offset;
    m_originalSize = originalSize == Size() ? m_spriteRect.size : originalSize;
    m_capInsets = capInsets;
    if (m_nineSliceEnabled)
        cutSlices();
    dressImages();
    setContentSize(m_ninePatch ? m_originalSize - Size(2, 2) : m_originalSize);
    return true;
}

void Scale9Sprite::setFrame(SpriteFrame* frame, const Rect& capInsets) {
    resetSprite(Sprite::createWithSpriteFrame(frame), frame->getRect(), frame->isRotated(), frame->getOffset(),
                frame->getOriginalSize(), capInsets);
}

void Scale9Sprite::setCapInsets(const Rect& capInsets) {
    const Size size = m_contentSize;
    resetSprite(m_wholeImage, m_spriteRect, m_rotated, m_offset, m_originalSize, capInsets);
    setContentSize(size);
}

void Scale9Sprite::setNineSliceEnabled(bool enabled) {
    if (m_nineSliceEnabled == enabled)
        return;
    m_nineSliceEnabled = enabled;
    dropSlices();
    if (enabled)
        resetSprite(m_wholeImage, m_spriteRect, m_rotated, m_offset, m_originalSize, m_capInsets);
    m_positionsDirty = true;
}

void Scale9Sprite::cutSlices() {
    // In the drawing order, which shows where a small node makes the corners overlap.
    static constexpr struct {
        int column;
        int row;
    } PLACES[] = {{1, 1}, {1, 0}, {1, 2}, {0, 1}, {2, 1}, {0, 0}, {2, 0}, {0, 2}, {2, 2}};

    // Inside the picture, y counts downwards, as it does in textures.
    const Rect insets = m_capInsets == Rect()
                            ? Rect(Vec2(m_originalSize.width / 3, m_originalSize.height / 3), m_originalSize / 3)
                            : m_capInsets;
    const float mark = m_ninePatch ? 1 : 0;
    const float x[] = {mark, insets.getMinX(), insets.getMaxX(), m_originalSize.width - mark};
    const float y[] = {mark, insets.getMinY(), insets.getMaxY(), m_originalSize.height - mark};
    const auto getSliceRect = [&](int column, int row) {
        return Rect(x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]);
    };
    m_topLeftSize = getSliceRect(0, 0).size;
    m_centerSize = getSliceRect(1, 1).size;
    m_bottomRightSize = getSliceRect(2, 2).size;

    // Only this part of a trimmed picture is in the texture.
    const Size margin = (m_originalSize - m_spriteRect.size) / 2;
    const Rect visible(Vec2(margin.width + m_offset.x, margin.height - m_offset.y), m_spriteRect.size);
    const bool clipped = insets.getMaxX() <= m_originalSize.width || insets.getMaxY() <= m_originalSize.height;

    for (const auto& [column, row] : PLACES) {
        const Rect whole = getSliceRect(column, row);
        const Rect rect = clipped ? intersect(whole, visible) : whole;
        if (column == 1 && row == 1) {
            m_centerOffset = Vec2(rect.getMinX() + rect.getMaxX() - whole.getMinX() - whole.getMaxX(),
                                  whole.getMinY() + whole.getMaxY() - rect.getMinY() - rect.getMaxY()) /
                             2;
        }
        if (rect.size.width <= 0 || rect.size.height <= 0)
            continue;
        const Vec2 inside = rect.origin - visible.origin;
        // A rotated picture lies on its right side: its lower edge is on the left.
        const Vec2 shift = m_rotated ? Vec2(m_spriteRect.size.height - inside.y - rect.size.height, inside.x) : inside;
        m_slices.push_back({Sprite::createWithTexture(m_wholeImage->getTexture(),
                                                      Rect(m_spriteRect.origin + shift, rect.size), m_rotated),
                            column, row});
        m_slices.back().sprite->setPartOfPicture();
    }
}

void Scale9Sprite::dropSlices() {
    for (Slice& slice : m_slices)
        std::ignore = std::move(slice.sprite).autorelease(); // the renderer may still have to draw it
    m_slices.clear();
}

void Scale9Sprite::placeSlices() {
    const float middleWidth = m_contentSize.width - m_topLeftSize.width - m_bottomRightSize.width;
    const float middleHeight = m_contentSize.height - m_topLeftSize.height - m_bottomRightSize.height;
    const float scaleX = m_centerSize.width > 0 ? middleWidth / m_centerSize.width : 1;
    const float scaleY = m_centerSize.height > 0 ? middleHeight / m_centerSize.height : 1;

    // Each slice holds on to the middle with its anchor.
    const float left = m_topLeftSize.width;
    const float bottom = m_bottomRightSize.height;
    const float x[] = {left, left + middleWidth / 2 + scaleX * m_centerOffset.x, left + middleWidth};
    const float y[] = {bottom + middleHeight, bottom + middleHeight / 2 + scaleY * m_centerOffset.y, bottom};
    for (const Slice& slice : m_slices) {
        slice.sprite->setAnchorPoint(
            Vec2(1 - 0.5f * static_cast<float>(slice.column), 0.5f * static_cast<float>(slice.row)));
        slice.sprite->setPosition(x[slice.column], y[slice.row]);
        slice.sprite->setScale(slice.column == 1 ? scaleX : 1, slice.row == 1 ? scaleY : 1);
    }
}

void Scale9Sprite::placeWholeImage() {
    if (m_wholeImage) {
        m_wholeImage->setAnchorPoint(m_anchorPoint);
        m_wholeImage->setPosition(m_contentSize.width * m_anchorPoint.x, m_contentSize.height * m_anchorPoint.y);
    }
}

// Looks

template <typename Operation>
void Scale9Sprite::forEachImage(Operation operation) const {
    if (m_wholeImage)
        operation(*m_wholeImage);
    for (const Slice& slice : m_slices)
        operation(*slice.sprite);
}

void Scale9Sprite::dressImages() {
    updateProgram();
    setBlendFunc(m_blendFunc);
    updateColor();
    forEachImage([this](Sprite& image) { image.setCameraMask(m_cameraMask); });
}

void Scale9Sprite::setState(State state) {
    if (m_state != state) {
        m_state = state;
        updateProgram();
    }
}

void Scale9Sprite::updateProgram() {
    GLProgramState* program = GLProgramState::getForProgramName(
        m_state == State::GRAY ? BuiltInProgram::UI_GRAY_SCALE : BuiltInProgram::POSITION_TEXTURE_COLOR_NO_MVP);
    forEachImage([=](Sprite& image) { image.setGLProgramState(program); });
}

void Scale9Sprite::setBlendFunc(const BlendFunc& blendFunc) {
    m_blendFunc = blendFunc;
    forEachImage([&](Sprite& image) { image.setBlendFunc(blendFunc); });
}

void Scale9Sprite::setCameraMask(unsigned short mask, bool applyToChildren) {
    Node::setCameraMask(mask, applyToChildren);
    forEachImage([=](Sprite& image) { image.setCameraMask(mask); });
}

void Scale9Sprite::updateColor() {
    forEachImage([this](Sprite& image) {
        image.updateDisplayedColor(m_displayedColor);
        image.updateDisplayedOpacity(m_displayedOpacity);
    });
}

void Scale9Sprite::setFlippedX(bool flipped) {
    const float scaleX = getScaleX();
    m_flippedX = flipped;
    setScaleX(scaleX);
}

void Scale9Sprite::setFlippedY(bool flipped) {
    const float scaleY = getScaleY();
    m_flippedY = flipped;
    setScaleY(scaleY);
}

void Scale9Sprite::setScaleX(float scaleX) {
    Node::setScaleX(m_flippedX ? -scaleX : scaleX);
}

float Scale9Sprite::getScaleX() const {
    return m_flippedX ? -Node::getScaleX() : Node::getScaleX();
}

void Scale9Sprite::setScaleY(float scaleY) {
    Node::setScaleY(m_flippedY ? -scaleY : scaleY);
}

float Scale9Sprite::getScaleY() const {
    return m_flippedY ? -Node::getScaleY() : Node::getScaleY();
}

void Scale9Sprite::setScale(float scale) {
    setScale(scale, scale);
    setScaleZ(scale);
}

void Scale9Sprite::setScale(float scaleX, float scaleY) {
    setScaleX(scaleX);
    setScaleY(scaleY);
}

// Geometry and drawing

void Scale9Sprite::setContentSize(const Size& size) {
    Node::setContentSize(size);
    m_positionsDirty = true;
}

void Scale9Sprite::setAnchorPoint(const Vec2& anchorPoint) {
    Node::setAnchorPoint(anchorPoint);
    m_positionsDirty = true;
}

void Scale9Sprite::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (m_positionsDirty) {
        placeSlices();
        placeWholeImage();
        m_positionsDirty = false;
    }
    if (!m_nineSliceEnabled && m_wholeImage)
        m_wholeImage->visit(renderer, transform, flags);
    for (const Slice& slice : m_slices)
        slice.sprite->visit(renderer, transform, flags);
}

} // namespace engine::ui
