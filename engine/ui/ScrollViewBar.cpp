#include "engine/ui/ScrollViewBar.h"

#include "engine/core/Director.h"
#include "engine/platform/Image.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace engine::ui {

namespace {

constexpr Color3B DEFAULT_COLOR(52, 65, 87);

// The picture: a half disc, the cap, above one row for the body.
constexpr int WIDTH = 12;
constexpr int CAP_HEIGHT = WIDTH / 2;
constexpr int HEIGHT = CAP_HEIGHT + 1;
const Rect CAP_RECT(0, 0, WIDTH, CAP_HEIGHT);
const Rect BODY_RECT(0, CAP_HEIGHT, WIDTH, 1);

/// How much of a pixel of the cap the disc covers, from 0 to 1.
float computeCoverage(int column, int row) {
    constexpr int SAMPLES = 8;
    int inside = 0;
    for (int i = 0; i < SAMPLES * SAMPLES; ++i) {
        const float x = static_cast<float>(column) + (static_cast<float>(i % SAMPLES) + 0.5f) / SAMPLES;
        const float y = static_cast<float>(row) + (static_cast<float>(i / SAMPLES) + 0.5f) / SAMPLES;
        inside += std::hypot(x - CAP_HEIGHT, y - CAP_HEIGHT) <= CAP_HEIGHT;
    }
    return static_cast<float>(inside) / (SAMPLES * SAMPLES);
}

/// Shared by all bars.
Texture2D* loadTexture() {
    static const std::string KEY = "/scroll-view-bar";
    TextureCache* cache = Director::getInstance()->getTextureCache();
    if (Texture2D* texture = cache->getTextureForKey(KEY))
        return texture;
    std::array<std::uint8_t, WIDTH * HEIGHT * 4> pixels;
    pixels.fill(255);
    for (int i = 0; i < WIDTH * CAP_HEIGHT; ++i) {
        const float coverage = computeCoverage(i % WIDTH, i / WIDTH);
        // White, premultiplied.
        std::fill_n(pixels.begin() + i * 4, 4, static_cast<std::uint8_t>(std::lround(coverage * 255)));
    }
    const auto image = makeRef<Image>();
    image->initWithRawData(pixels.data(), pixels.size(), WIDTH, HEIGHT, 8, true);
    Texture2D* texture = cache->addImage(image, KEY);
    if (texture)
        texture->setAliasFiltering();
    return texture;
}

} // namespace

ScrollViewBar* ScrollViewBar::create(ScrollView* view, ScrollView::Direction direction) {
    auto bar = makeRef<ScrollViewBar>(view, direction);
    return bar->init() ? bar.autorelease() : nullptr;
}

ScrollViewBar::ScrollViewBar(ScrollView* view, ScrollView::Direction direction) : m_view(view), m_direction(direction) {
    setCascadeColorEnabled(true);
    setCascadeOpacityEnabled(true);
}

ScrollViewBar::~ScrollViewBar() = default;

bool ScrollViewBar::init() {
    if (!ProtectedNode::init())
        return false;
    Texture2D* texture = loadTexture();
    m_upperCap = Sprite::createWithTexture(texture, CAP_RECT);
    m_lowerCap = Sprite::createWithTexture(texture, CAP_RECT);
    m_lowerCap->setScaleY(-1);
    m_body = Sprite::createWithTexture(texture, BODY_RECT);
    for (const auto& sprite : {m_upperCap, m_lowerCap, m_body}) {
        sprite->setAnchorPoint({0.5f, 0});
        addProtectedChild(sprite);
    }
    setColor(DEFAULT_COLOR);
    if (!isVertical())
        setRotation(90);
    show(0);
    return true;
}

void ScrollViewBar::onEnter() {
    ProtectedNode::onEnter();
    scheduleUpdate();
}

void ScrollViewBar::show(std::uint8_t opacity) {
    // Bars are hidden nearly always: those take no draw calls.
    setVisible(opacity > 0);
    ProtectedNode::setOpacity(opacity);
}

// Place

void ScrollViewBar::followScroll(const Vec2& outOfBoundary) {
    if (m_autoHide) {
        m_autoHideRemaining = m_autoHideTime;
        show(m_shownOpacity);
    }
    const Layout* inner = m_view->innerContainer();
    const Size& viewSize = m_view->getContentSize();
    const float content = isVertical() ? inner->getContentSize().height : inner->getContentSize().width;
    const float view = isVertical() ? viewSize.height : viewSize.width;
    const float out = std::abs(isVertical() ? outOfBoundary.y : outOfBoundary.x);
    const float offset = -(isVertical() ? inner->getPositionY() : inner->getPositionX());

    // The bar shrinks quickly while the content is dragged beyond its end.
    const float denominator = content + 20 * out;
    const float length = denominator > 0 ? view / denominator * std::abs(view - 2 * m_marginForLength) : 0;
    const float range = content - view + out;
    const float ratio = range == 0 ? 0 : std::clamp(offset / range, 0.0f, 1.0f);
    const float along = m_marginForLength + ratio * (view - length - 2 * m_marginForLength);

    m_body->setScaleY(length / m_body->getTextureRect().size.height);
    m_upperCap->setPositionY(m_body->getPositionY() + length);
    if (isVertical())
        setPosition(viewSize.width - m_marginFromBoundary, along);
    else
        setPosition(along, m_marginFromBoundary);
}

void ScrollViewBar::setCornerOffset(const Vec2& offset) {
    m_marginFromBoundary = isVertical() ? offset.x : offset.y;
    m_marginForLength = isVertical() ? offset.y : offset.x;
}

Vec2 ScrollViewBar::getCornerOffset() const {
    return isVertical() ? Vec2(m_marginFromBoundary, m_marginForLength) : Vec2(m_marginForLength, m_marginFromBoundary);
}

void ScrollViewBar::setThickness(float thickness) {
    const float scale = thickness / m_body->getContentSize().width;
    m_body->setScaleX(scale);
    m_upperCap->setScale(scale);
    m_lowerCap->setScale(-scale);
}

float ScrollViewBar::getThickness() const {
    return m_body->getBoundingBox().size.width;
}

void ScrollViewBar::copyLook(const ScrollViewBar& model) {
    setCornerOffset(model.getCornerOffset());
    setThickness(model.getThickness());
    setColor(model.getColor());
    setAutoHide(model.m_autoHide);
    m_autoHideTime = model.m_autoHideTime;
}

// Fading

void ScrollViewBar::setAutoHide(bool autoHide) {
    m_autoHide = autoHide;
    show(autoHide && m_autoHideRemaining <= 0 ? 0 : m_shownOpacity);
}

void ScrollViewBar::noteTouchDown() {
    if (m_autoHide)
        m_touching = true;
}

void ScrollViewBar::noteTouchUp() {
    if (!m_autoHide)
        return;
    m_touching = false;
    if (m_autoHideRemaining > 0)
        m_autoHideRemaining = m_autoHideTime;
}

void ScrollViewBar::update(float seconds) {
    if (!m_autoHide || m_touching || m_autoHideRemaining <= 0)
        return;
    m_autoHideRemaining = std::max(m_autoHideRemaining - seconds, 0.0f);
    const float visible = m_autoHideRemaining / m_autoHideTime;
    show(static_cast<std::uint8_t>(visible * static_cast<float>(m_shownOpacity)));
}

} // namespace engine::ui
