#include "engine/ui/Slider.h"

#include "engine/core/ObjectFactory.h"
#include "engine/core/Touch.h"
#include "engine/renderer/Camera.h"
#include "engine/renderer/GLProgramState.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/SpriteFrame.h"
#include "engine/ui/Scale9Sprite.h"

#include <algorithm>

namespace engine::ui {

namespace {

constexpr float PRESSED_SCALE = 1.1f;
constexpr int KEY_STEPS = 20; // at most about as many from one end to the other

const ObjectFactory::TypeInfo TYPE("Slider", []() -> Ref* { return Slider::create(); });

} // namespace

Slider* Slider::create() {
    auto slider = makeRef<Slider>();
    return slider->init() ? slider.autorelease() : nullptr;
}

Slider::Slider() {
    Widget::setTouchEnabled(true);
}

Slider::~Slider() = default;

std::string Slider::getDescription() const {
    return "Slider";
}

void Slider::createRenderers() {
    addPicture(m_track, -2);
    addPicture(m_progress, -2);
    m_progress.renderer->setAnchorPoint(Vec2(0, 0.5f));
    m_progress.alwaysFillsWidget = true;

    m_thumbNode = Node::create();
    m_thumbNode->setCascadeColorEnabled(true);
    m_thumbNode->setCascadeOpacityEnabled(true);
    for (Thumb* thumb : {&m_thumb, &m_pressedThumb, &m_disabledThumb}) {
        thumb->sprite = Sprite::create();
        m_thumbNode->addChild(thumb->sprite);
    }
    addProtectedChild(m_thumbNode, -1, INVALID_TAG);
}

// Pictures

void Slider::loadBarImage(const std::string& name, TextureSource source) {
    if (loadPicture(m_track, name, source))
        applyRendererSize(m_track.size);
}

void Slider::loadProgressImage(const std::string& name, TextureSource source) {
    loadPicture(m_progress, name, source);
}

void Slider::loadThumbImages(const std::string& normal, const std::string& pressed, const std::string& disabled,
                             TextureSource source) {
    loadThumbNormalImage(normal, source);
    loadThumbPressedImage(pressed, source);
    loadThumbDisabledImage(disabled, source);
}

void Slider::loadThumbNormalImage(const std::string& name, TextureSource source) {
    loadThumb(m_thumb, name, source);
}

void Slider::loadThumbPressedImage(const std::string& name, TextureSource source) {
    loadThumb(m_pressedThumb, name, source);
}

void Slider::loadThumbDisabledImage(const std::string& name, TextureSource source) {
    loadThumb(m_disabledThumb, name, source);
}

void Slider::loadThumb(Thumb& thumb, const std::string& name, TextureSource source) {
    if (name.empty())
        return;
    thumb.loaded = true;
    if (source == TextureSource::LOCAL_FILE)
        thumb.sprite->setTexture(name);
    else
        thumb.sprite->setSpriteFrame(name);
    reapplyColorAndOpacity();
}

void Slider::setTrackInsets(const Rect& insets) {
    setPictureInsets(m_track, insets);
}

void Slider::setProgressInsets(const Rect& insets) {
    setPictureInsets(m_progress, insets);
}

Node* Slider::getRendererNode() {
    return m_track.renderer;
}

void Slider::refreshRenderers() {
    if (m_track.needsRefit || m_progress.needsRefit) {
        NineSliceWidget::refreshRenderers();
        m_trackLength = m_contentSize.width;
        setPercent(m_value);
    }
}

// Value

void Slider::setPercent(int value) {
    m_value = std::max(std::min(value, m_maximum), 0);
    const float ratio = m_maximum > 0 ? static_cast<float>(static_cast<double>(m_value) / m_maximum) : 0;
    const float length = m_trackLength * ratio;
    m_thumbNode->setPosition(Vec2(length, m_contentSize.height / 2));
    if (isNineSliceEnabled()) {
        m_progress.renderer->setPreferredSize(Size(length, m_contentSize.height));
    } else if (Sprite* sprite = m_progress.renderer->getSprite()) {
        Rect rect = sprite->getTextureRect();
        rect.size.width = m_progress.size.width * ratio;
        sprite->setTextureRect(rect, sprite->isTextureRectRotated(), rect.size);
    }
}

int Slider::valueAtPoint(const Vec2& screenPoint) const {
    Vec3 point;
    Widget::hitTest(screenPoint, m_hitCamera, &point); // gives the point also where it is outside
    if (m_trackLength <= 0)
        return 0;
    const float value = std::clamp(point.x / m_trackLength, 0.0f, 1.0f) * static_cast<float>(m_maximum);
    const double rounding = m_isMouse ? 0.5 : 0; // the thumb stands as near to the mouse as it can
    return static_cast<int>(std::min<double>(value + rounding, m_maximum));
}

// Keys

void Slider::moveByKey(int steps) {
    setPercent(m_value + steps * std::max(m_maximum / KEY_STEPS, 1));
    fireEvent(EventType::VALUE_CHANGED);
}

void Slider::finishKeys() {
    fireEvent(EventType::THUMB_UP);
}

Vec2 Slider::getThumbPoint() const {
    return m_thumbNode->getPosition();
}

const Size& Slider::getThumbSize() const {
    return m_thumb.sprite->getContentSize();
}

// Touches

bool Slider::hitTest(const Vec2& point, const Camera* camera, Vec3*) const {
    const Node* thumb = m_thumb.sprite;
    if (isScreenPointInRect(point, camera, thumb->getWorldToNodeTransform(), Rect(Vec2(), thumb->getContentSize())))
        return true;
    const float height = std::max(m_contentSize.height, getThumbSize().height);
    const Rect track(0, (m_contentSize.height - height) / 2, m_contentSize.width, height);
    return m_isMouse && isScreenPointInRect(point, camera, getWorldToNodeTransform(), track);
}

bool Slider::onTouchBegan(Touch* touch, Event* event) {
    m_isMouse = touch->isMouse();
    const bool claimed = Widget::onTouchBegan(touch, event);
    if (claimed) {
        setPercent(valueAtPoint(getTouchStartPoint()));
        fireEvent(EventType::THUMB_DOWN);
    }
    return claimed;
}

void Slider::onTouchMoved(Touch* touch, Event*) {
    // Without the base's part: the thumb stays pressed wherever the finger goes, and no list takes the drag over.
    setPercent(valueAtPoint(touch->getLocation()));
    fireEvent(EventType::VALUE_CHANGED);
}

void Slider::onTouchEnded(Touch* touch, Event* event) {
    Widget::onTouchEnded(touch, event);
    fireEvent(EventType::THUMB_UP);
}

void Slider::onTouchCancelled(Touch* touch, Event* event) {
    Widget::onTouchCancelled(touch, event);
    fireEvent(EventType::THUMB_CANCELLED);
}

void Slider::fireEvent(EventType type) {
    // Copies: a callback may set another one.
    if (const EventCallback callback = m_eventCallback)
        callback(this, type);
    if (const GenericEventCallback callback = m_genericEventCallback)
        callback(this, 0);
}

// Looks

void Slider::onPressStateNormal() {
    showOnly(m_thumb);
    m_thumb.sprite->setGLProgramState(plainProgramState());
    m_thumb.sprite->setScale(1);
}

void Slider::onPressStatePressed() {
    m_thumb.sprite->setGLProgramState(plainProgramState());
    m_thumb.sprite->setScale(PRESSED_SCALE);
    showOnly(m_pressedThumb.loaded ? m_pressedThumb : m_thumb);
}

void Slider::onPressStateDisabled() {
    showOnly(m_disabledThumb.loaded ? m_disabledThumb : m_thumb);
    m_thumb.sprite->setGLProgramState(grayProgramState());
    m_thumb.sprite->setScale(1);
}

void Slider::showOnly(const Thumb& shown) {
    for (const Thumb* thumb : {&m_thumb, &m_pressedThumb, &m_disabledThumb})
        thumb->sprite->setVisible(thumb == &shown);
}

// Copies

Widget* Slider::createEmptyClone() const {
    return create();
}

void Slider::copyOwnProperties(Widget* model) {
    const auto* slider = dynamic_cast<Slider*>(model);
    if (!slider)
        return;
    copyPictures(*slider);
    const auto copyThumb = [](Thumb& copy, const Thumb& original) {
        copy.sprite->setSpriteFrame(original.sprite->getSpriteFrame());
        copy.loaded = original.loaded;
    };
    copyThumb(m_thumb, slider->m_thumb);
    copyThumb(m_pressedThumb, slider->m_pressedThumb);
    copyThumb(m_disabledThumb, slider->m_disabledThumb);
    reapplyColorAndOpacity();
    m_maximum = slider->m_maximum;
    setPercent(slider->m_value);
    m_eventCallback = slider->m_eventCallback;
    m_genericEventCallback = slider->m_genericEventCallback;
}

} // namespace engine::ui
