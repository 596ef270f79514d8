#include "engine/ui/NineSliceWidget.h"

#include "engine/renderer/Sprite.h"
#include "engine/renderer/SpriteFrame.h"
#include "engine/ui/Scale9Sprite.h"
#include "engine/ui/WidgetHelper.h"

#include <cstddef>

namespace engine::ui {

NineSliceWidget::NineSliceWidget() = default;

NineSliceWidget::~NineSliceWidget() = default;

void NineSliceWidget::addPicture(Picture& picture, int localZOrder) {
    picture.renderer = Scale9Sprite::create();
    picture.renderer->setNineSliceEnabled(false);
    addProtectedChild(picture.renderer, localZOrder, INVALID_TAG);
    m_pictures.push_back(&picture);
}

bool NineSliceWidget::loadPicture(Picture& picture, const std::string& name, TextureSource source) {
    if (name.empty())
        return false;
    if (source == TextureSource::LOCAL_FILE)
        picture.renderer->initFromFile(name);
    else
        picture.renderer->initFromFrameName(name);
    adoptPicture(picture);
    return true;
}

void NineSliceWidget::adoptPicture(Picture& picture) {
    picture.size = picture.renderer->getContentSize();
    picture.loaded = true;
    picture.needsRefit = true;
    reapplyColorAndOpacity();
}

void NineSliceWidget::setPictureInsets(Picture& picture, const Rect& insets) {
    picture.insets = WidgetHelper::clampCapInsets(insets, picture.size);
    if (m_nineSliceEnabled)
        picture.renderer->setCapInsets(picture.insets);
}

void NineSliceWidget::setUseRendererSize(bool useRendererSize) {
    if (useRendererSize && m_nineSliceEnabled)
        return;
    Widget::setUseRendererSize(useRendererSize);
    m_savedUsesRendererSize = useRendererSize;
}

void NineSliceWidget::setNineSliceEnabled(bool enabled) {
    if (m_nineSliceEnabled == enabled)
        return;
    m_nineSliceEnabled = enabled;
    for (Picture* picture : m_pictures) {
        picture->renderer->setNineSliceEnabled(enabled);
        setPictureInsets(*picture, picture->insets);
        picture->needsRefit = true;
    }
    if (enabled) {
        const bool usedRendererSize = usesRendererSize();
        setUseRendererSize(false);
        m_savedUsesRendererSize = usedRendererSize;
    } else {
        setUseRendererSize(m_savedUsesRendererSize);
    }
}

void NineSliceWidget::onSizeChanged() {
    Widget::onSizeChanged();
    for (Picture* picture : m_pictures)
        picture->needsRefit = true;
}

void NineSliceWidget::refreshRenderers() {
    for (Picture* picture : m_pictures) {
        if (picture->needsRefit) {
            fitPicture(*picture);
            picture->needsRefit = false;
        }
    }
}

void NineSliceWidget::fitPicture(Picture& picture) {
    picture.scale = Vec2(1, 1);
    if (m_nineSliceEnabled)
        picture.renderer->setPreferredSize(m_contentSize);
    else if ((picture.alwaysFillsWidget || !usesRendererSize()) && picture.size.width > 0 && picture.size.height > 0)
        picture.scale = Vec2(m_contentSize.width / picture.size.width, m_contentSize.height / picture.size.height);
    const Vec2& anchor = picture.renderer->getAnchorPoint();
    picture.renderer->setScale(picture.scale.x, picture.scale.y);
    picture.renderer->setPosition(Vec2(m_contentSize.width * anchor.x, m_contentSize.height * anchor.y));
}

void NineSliceWidget::copyPictures(const NineSliceWidget& model) {
    setNineSliceEnabled(model.m_nineSliceEnabled);
    m_savedUsesRendererSize = model.m_savedUsesRendererSize;
    for (std::size_t i = 0; i < m_pictures.size(); ++i) {
        const Picture& original = *model.m_pictures[i];
        if (const Sprite* sprite = original.renderer->getSprite()) {
            m_pictures[i]->renderer->initFromFrame(sprite->getSpriteFrame());
            adoptPicture(*m_pictures[i]);
        }
        setPictureInsets(*m_pictures[i], original.insets);
    }
    applyRendererSize(getRendererSize());
}

} // namespace engine::ui
