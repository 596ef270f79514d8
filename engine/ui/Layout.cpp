#include "engine/ui/Layout.h"

#include "engine/core/LayerColor.h"
#include "engine/core/LayerGradient.h"
#include "engine/core/ObjectFactory.h"
#include "engine/ui/LinearHorizontalLayoutManager.h"
#include "engine/ui/LinearLayoutParameter.h"
#include "engine/ui/LinearVerticalLayoutManager.h"
#include "engine/ui/RelativeLayoutManager.h"
#include "engine/ui/RelativeLayoutParameter.h"
#include "engine/ui/Scale9Sprite.h"
#include "engine/ui/ScissorClipping.h"
#include "engine/ui/StencilClipping.h"

#include <algorithm>

namespace engine::ui {

namespace {

const ObjectFactory::TypeInfo LAYOUT_TYPE("Layout", [] { return static_cast<Ref*>(Layout::create()); });

constexpr int COLOR_Z_ORDER = -2;
constexpr int IMAGE_Z_ORDER = -1;

Rect intersect(const Rect& a, const Rect& b) {
    const float left = std::max(a.getMinX(), b.getMinX());
    const float bottom = std::max(a.getMinY(), b.getMinY());
    return {left, bottom, std::max(0.0f, std::min(a.getMaxX(), b.getMaxX()) - left),
            std::max(0.0f, std::min(a.getMaxY(), b.getMaxY()) - bottom)};
}

} // namespace

Layout* Layout::create() {
    auto layout = makeRef<Layout>();
    return layout->init() ? layout.autorelease() : nullptr;
}

Layout::Layout() = default;
Layout::~Layout() = default;

bool Layout::init() {
    if (!Widget::init())
        return false;
    setUseRendererSize(false);
    setContentSize(Size());
    setAnchorPoint({0, 0});
    return true;
}

std::string Layout::getDescription() const {
    return "Layout";
}

void Layout::onEnter() {
    Widget::onEnter();
    m_layoutDirty = true;
}

void Layout::onSizeChanged() {
    Widget::onSizeChanged();
    m_layoutDirty = true;
    if (m_stencilClipping)
        m_stencilClipping->setSize(m_contentSize);
    if (m_colorLayer)
        m_colorLayer->setContentSize(m_contentSize);
    if (m_backgroundImage)
        fitBackgroundImage();
}

// Background

void Layout::setBackgroundColorType(BackgroundColorType type) {
    if (m_backgroundColorType == type)
        return;
    m_backgroundColorType = type;
    if (m_colorLayer) {
        removeProtectedChild(m_colorLayer);
        m_colorLayer = nullptr;
    }
    if (type == BackgroundColorType::NONE)
        return;
    if (type == BackgroundColorType::SOLID) {
        m_colorLayer = LayerColor::create();
        setBackgroundColor(m_backgroundColor);
    } else {
        m_colorLayer = LayerGradient::create();
        setBackgroundGradientColors(m_gradientStartColor, m_gradientEndColor);
    }
    m_colorLayer->setContentSize(m_contentSize);
    m_colorLayer->setOpacity(m_backgroundOpacity);
    addProtectedChild(m_colorLayer, COLOR_Z_ORDER, INVALID_TAG);
}

void Layout::setBackgroundColor(const Color3B& color) {
    m_backgroundColor = color;
    if (m_backgroundColorType == BackgroundColorType::SOLID)
        m_colorLayer->setColor(color);
}

void Layout::setBackgroundGradientColors(const Color3B& start, const Color3B& end) {
    m_gradientStartColor = start;
    m_gradientEndColor = end;
    if (m_backgroundColorType == BackgroundColorType::GRADIENT) {
        auto* gradient = static_cast<LayerGradient*>(m_colorLayer.get());
        gradient->setStartColor(start);
        gradient->setEndColor(end);
    }
}

void Layout::setBackgroundOpacity(std::uint8_t opacity) {
    m_backgroundOpacity = opacity;
    if (m_colorLayer)
        m_colorLayer->setOpacity(opacity);
}

void Layout::setBackgroundImage(const std::string& name, TextureSource source) {
    if (name.empty())
        return;
    if (!m_backgroundImage)
        createBackgroundImage();
    m_backgroundImageName = name;
    m_backgroundImageSource = source;
    if (source == TextureSource::LOCAL_FILE)
        m_backgroundImage->initFromFile(name);
    else
        m_backgroundImage->initFromFrameName(name);
    fitBackgroundImage();
    m_backgroundImage->setOpacity(m_backgroundImageOpacity);
}

void Layout::createBackgroundImage() {
    m_backgroundImage = Scale9Sprite::create();
    m_backgroundImage->setNineSliceEnabled(m_backgroundImageNineSlice);
    addProtectedChild(m_backgroundImage, IMAGE_Z_ORDER, INVALID_TAG);
    fitBackgroundImage();
}

void Layout::fitBackgroundImage() {
    m_backgroundImage->setPosition(m_contentSize.width / 2, m_contentSize.height / 2);
    if (m_backgroundImageNineSlice)
        m_backgroundImage->setPreferredSize(m_contentSize);
}

void Layout::setBackgroundImageNineSlice(bool nineSlice) {
    if (m_backgroundImageNineSlice == nineSlice)
        return;
    m_backgroundImageNineSlice = nineSlice;
    if (!m_backgroundImage)
        createBackgroundImage();
    m_backgroundImage->setNineSliceEnabled(nineSlice);
    setBackgroundImageInsets(m_backgroundImageInsets);
    fitBackgroundImage();
}

void Layout::setBackgroundImageInsets(const Rect& insets) {
    m_backgroundImageInsets = insets;
    if (m_backgroundImageNineSlice && m_backgroundImage)
        m_backgroundImage->setCapInsets(insets);
}

void Layout::setBackgroundImageOpacity(std::uint8_t opacity) {
    m_backgroundImageOpacity = opacity;
    if (m_backgroundImage)
        m_backgroundImage->setOpacity(opacity);
}

// Placing the children

void Layout::addChild(Node* child, int localZOrder, int tag) {
    prepareForChild(child);
    Widget::addChild(child, localZOrder, tag);
}

void Layout::addChild(Node* child, int localZOrder, const std::string& name) {
    prepareForChild(child);
    Widget::addChild(child, localZOrder, name);
}

void Layout::prepareForChild(Node* child) {
    m_layoutDirty = true;
    if (auto* widget = dynamic_cast<Widget*>(child))
        ensureLayoutParameter(widget);
}

void Layout::removeChild(Node* child, bool cleanup) {
    m_layoutDirty = true;
    Widget::removeChild(child, cleanup);
}

void Layout::removeAllChildrenWithCleanup(bool cleanup) {
    m_layoutDirty = true;
    Widget::removeAllChildrenWithCleanup(cleanup);
}

void Layout::ensureLayoutParameter(Widget* child) const {
    const LayoutParameter* parameter = child->getLayoutParameter();
    const LayoutParameter::Kind kind = parameter ? parameter->getKind() : LayoutParameter::Kind::NONE;
    switch (m_layoutType) {
    case LayoutType::VERTICAL:
    case LayoutType::HORIZONTAL:
        if (kind != LayoutParameter::Kind::LINEAR)
            child->setLayoutParameter(LinearLayoutParameter::create());
        break;
    case LayoutType::RELATIVE:
        if (kind != LayoutParameter::Kind::RELATIVE)
            child->setLayoutParameter(RelativeLayoutParameter::create());
        break;
    case LayoutType::ABSOLUTE:
        break;
    }
}

void Layout::setLayoutType(LayoutType type) {
    m_layoutType = type;
    for (Node* child : m_children)
        if (auto* widget = dynamic_cast<Widget*>(child))
            ensureLayoutParameter(widget);
    m_layoutDirty = true;
}

void Layout::layoutNow() {
    m_layoutDirty = true;
    applyLayout();
}

void Layout::applyLayout() {
    if (!m_layoutDirty)
        return;
    sortAllChildren();
    if (LayoutManager* manager = createLayoutManager())
        manager->arrange(this);
    m_layoutDirty = false;
}

LayoutManager* Layout::createLayoutManager() {
    switch (m_layoutType) {
    case LayoutType::VERTICAL:
        return LinearVerticalLayoutManager::create();
    case LayoutType::HORIZONTAL:
        return LinearHorizontalLayoutManager::create();
    case LayoutType::RELATIVE:
        return RelativeLayoutManager::create();
    case LayoutType::ABSOLUTE:
        break;
    }
    return nullptr;
}

// Clipping and drawing

void Layout::setClippingEnabled(bool enabled) {
    if (m_clippingEnabled != enabled) {
        m_clippingEnabled = enabled;
        updateClipping();
    }
}

void Layout::setClippingType(ClippingType type) {
    if (m_clippingType != type) {
        m_clippingType = type;
        updateClipping();
    }
}

void Layout::updateClipping() {
    m_stencilClipping.reset();
    m_scissorClipping.reset();
    if (!m_clippingEnabled)
        return;
    if (m_clippingType == ClippingType::STENCIL) {
        m_stencilClipping = std::make_unique<StencilClipping>();
        m_stencilClipping->setSize(m_contentSize);
        m_stencilClipping->setCameraMask(m_cameraMask);
    } else {
        m_scissorClipping = std::make_unique<ScissorClipping>();
    }
}

void Layout::setCameraMask(unsigned short mask, bool applyToChildren) {
    Widget::setCameraMask(mask, applyToChildren);
    if (m_stencilClipping)
        m_stencilClipping->setCameraMask(mask);
}

void Layout::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) {
    if (!m_visible)
        return;
    applyLayout();
    if (m_stencilClipping) {
        // The shape is drawn first and needs this node's transform. The second call, in the visit, changes nothing
        // more.
        const std::uint32_t flags = applyParentTransform(parentTransform, parentFlags);
        m_stencilClipping->begin(renderer, m_globalZOrder, m_modelViewTransform, flags);
        Widget::visit(renderer, parentTransform, flags);
        m_stencilClipping->end(renderer, m_globalZOrder);
    } else if (m_scissorClipping) {
        m_scissorClipping->begin(renderer, m_globalZOrder, computeClipRect());
        Widget::visit(renderer, parentTransform, parentFlags);
        m_scissorClipping->end(renderer, m_globalZOrder);
    } else {
        Widget::visit(renderer, parentTransform, parentFlags);
    }
}

Rect Layout::computeClipRect() const {
    const Vec2 corner = convertToWorldSpace({0, 0});
    const Vec2 opposite = convertToWorldSpace({m_contentSize.width, m_contentSize.height});
    // A mirrored layout has its corners the other way round.
    const Rect rect(std::min(corner.x, opposite.x), std::min(corner.y, opposite.y), std::abs(opposite.x - corner.x),
                    std::abs(opposite.y - corner.y));
    for (const auto* parent = dynamic_cast<const Layout*>(m_parent); parent;
         parent = dynamic_cast<const Layout*>(parent->m_parent))
        if (parent->m_clippingEnabled)
            return intersect(rect, parent->computeClipRect());
    return rect;
}

// Focus and duplication

Widget* Layout::findNextFocus(FocusDirection direction, Widget* current) {
    return m_focus.findNext(direction, current);
}

Widget* Layout::createEmptyClone() const {
    return create();
}

void Layout::copyOwnProperties(Widget* model) {
    const auto* layout = dynamic_cast<Layout*>(model);
    if (!layout)
        return;
    setBackgroundImageNineSlice(layout->m_backgroundImageNineSlice);
    setBackgroundImage(layout->m_backgroundImageName, layout->m_backgroundImageSource);
    setBackgroundImageInsets(layout->m_backgroundImageInsets);
    setBackgroundColorType(layout->m_backgroundColorType);
    setBackgroundColor(layout->m_backgroundColor);
    setBackgroundGradientColors(layout->m_gradientStartColor, layout->m_gradientEndColor);
    setBackgroundOpacity(layout->m_backgroundOpacity);
    setLayoutType(layout->getLayoutType());
    setClippingEnabled(layout->m_clippingEnabled);
    setClippingType(layout->m_clippingType);
    m_focus.loops = layout->m_focus.loops;
    m_intercepting = layout->m_intercepting;
}

} // namespace engine::ui
