#include "engine/ui/EditBox.h"

#include "engine/core/AffineTransform.h"
#include "engine/core/Director.h"
#include "engine/platform/GLView.h"
#include "engine/platform/SurfaceView.h"
#include "engine/renderer/Label.h"
#include "engine/ui/EditBoxDelegate.h"
#include "engine/ui/KeyboardFocus.h"
#include "engine/ui/Scale9Sprite.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/WidgetFinder.h"

#include <algorithm>
#include <vector>

namespace engine::ui {

namespace {

constexpr float TEXT_MARGIN = 16;    // from both ends of the box
constexpr float KEYBOARD_MARGIN = 4; // between the box and the keyboard
constexpr int LABEL_Z = 9999;        // over all that a screen puts into the box
constexpr char CLOSE_KEY[] = "close";

SurfaceView* currentSurface() {
    const GLView* view = Director::getInstance()->getOpenGLView();
    return view ? view->getNativeView() : nullptr;
}

/// Part of a text that was dictated or copied, for an object that isn't text.
void removeObjectReplacements(std::string& text) {
    static const std::string REPLACEMENT = "\uFFFC";
    for (auto at = text.find(REPLACEMENT); at != std::string::npos; at = text.find(REPLACEMENT, at))
        text.erase(at, REPLACEMENT.size());
}

/// Dots stand for the rest of a text that is too long.
void showInWidth(Label& label, const std::string& text, float width) {
    const auto fits = [&label, width](const std::string& string) {
        label.setString(string);
        return label.getContentSize().width <= width;
    };
    if (fits(text))
        return;
    std::vector<std::size_t> starts; // of its characters
    for (std::size_t i = 0; i < text.size(); ++i)
        if ((text[i] & 0xC0) != 0x80)
            starts.push_back(i);
    const auto shorten = [&text](std::size_t end) { return text.substr(0, end) + "..."; };
    const auto tooLong = std::ranges::partition_point(starts, [&](std::size_t end) { return fits(shorten(end)); });
    label.setString(shorten(tooLong == starts.begin() ? 0 : tooLong[-1]));
}

/// By how many points the box sticks out of the lists around it.
float measureOverhang(const Node& box) {
    const Size& size = box.getContentSize();
    float overhang = 0;
    for (const Node* list = box.getParent(); list; list = list->getParent()) {
        if (!dynamic_cast<const ScrollView*>(list))
            continue;
        const Vec2 low = list->convertToNodeSpace(box.convertToWorldSpace(Vec2()));
        const Vec2 high = list->convertToNodeSpace(box.convertToWorldSpace(Vec2(size.width, size.height)));
        const Size& shown = list->getContentSize();
        overhang = std::max({overhang, -low.x, -low.y, high.x - shown.width, high.y - shown.height});
    }
    return overhang;
}

} // namespace

EditBox* EditBox::create(const Size& size, const std::string& background, TextureSource source) {
    auto editBox = makeRef<EditBox>();
    return editBox->initWithSizeAndBackground(size, background, source) ? editBox.autorelease() : nullptr;
}

EditBox::EditBox() = default;

EditBox::~EditBox() {
    // An open field takes the keyboard along, of which this box hears too.
    m_field.reset();
}

bool EditBox::initWithSizeAndBackground(const Size& size, const std::string& background, TextureSource source) {
    SurfaceView* surface = currentSurface();
    if (!surface || !Widget::init())
        return false;
    m_field = surface->createTextField(*this);
    m_textLabel = addLabel();
    m_placeholderLabel = addLabel();
    m_background = source == TextureSource::LOCAL_FILE ? Scale9Sprite::create(background)
                                                       : Scale9Sprite::createFromFrameName(background);
    if (m_background)
        addProtectedChild(m_background);
    setContentSize(size);

    setFont(m_textLabel->getSystemFontName(), static_cast<int>(size.height / 2));
    m_placeholderLabel->setSystemFontSize(static_cast<float>(static_cast<int>(size.height * 2 / 3)));
    refreshLabels();

    setTouchEnabled(true);
    setTouchCallback([this](Ref* sender, TouchEventType type) { handleTouch(sender, type); });
    return true;
}

Label* EditBox::addLabel() {
    Label* label = Label::create();
    label->setAnchorPoint({0, 0.5f});
    addChild(label, LABEL_Z);
    return label;
}

std::string EditBox::getDescription() const {
    return "EditBox";
}

void EditBox::setText(const std::string& text) {
    m_text = text;
    m_field->setText(text);
    refreshLabels();
}

std::string EditBox::getText() const {
    // ASCII alone: other bytes are parts of UTF-8 characters.
    static const char* const WHITE_SPACE = " \t\n\v\f\r";
    std::string text = m_text;
    removeObjectReplacements(text);
    text.erase(text.find_last_not_of(WHITE_SPACE) + 1);
    text.erase(0, text.find_first_not_of(WHITE_SPACE));
    return text;
}

void EditBox::setPlaceholder(const std::string& placeholder) {
    m_placeholderLabel->setString(placeholder);
    m_field->setPlaceholder(placeholder);
}

const std::string& EditBox::getPlaceholder() const {
    return m_placeholderLabel->getString();
}

void EditBox::setMaxLength(int maxLength) {
    m_field->setMaxLength(maxLength);
}

void EditBox::setInputMode(InputMode mode) {
    m_field->setInputMode(mode);
}

void EditBox::setInputFlag(InputFlag flag) {
    m_isPassword = flag == InputFlag::PASSWORD;
    m_field->setInputFlag(flag);
    refreshLabels();
}

void EditBox::setFontName(const std::string& name) {
    m_fontName = name;
    setFont(name, m_fontSize);
}

void EditBox::setFontSize(int size) {
    m_fontSize = size;
    setFont(m_fontName, size);
}

void EditBox::setFont(const std::string& name, int size) {
    if (!name.empty())
        m_textLabel->setSystemFontName(name);
    if (size > 0)
        m_textLabel->setSystemFontSize(static_cast<float>(size));
    if (const SurfaceView* surface = currentSurface()) {
        const GLView* view = Director::getInstance()->getOpenGLView();
        const float points = size == -1 ? getContentSize().height * view->getScaleY() * 2 / 3
                                        : static_cast<float>(size) * view->getScaleX();
        m_field->setFont(m_textLabel->getSystemFontName(), points / surface->getContentScaleFactor());
    }
    refreshLabels();
}

void EditBox::setFontColor(const Color3B& color) {
    m_textLabel->setTextColor(Color4B(color));
    m_field->setTextColor(Color4B(color));
}

void EditBox::setPlaceholderFont(const std::string& name, int size) {
    setPlaceholderFontName(name);
    setPlaceholderFontSize(size);
}

void EditBox::setPlaceholderFontName(const std::string& name) {
    if (!name.empty())
        m_placeholderLabel->setSystemFontName(name);
}

void EditBox::setPlaceholderFontSize(int size) {
    if (size > 0)
        m_placeholderLabel->setSystemFontSize(static_cast<float>(size));
}

void EditBox::setPlaceholderFontColor(const Color3B& color) {
    setPlaceholderFontColor(Color4B(color));
}

void EditBox::setPlaceholderFontColor(const Color4B& color) {
    m_placeholderLabel->setTextColor(color);
}

void EditBox::refreshLabels() {
    const bool isIdle = !m_field->isEditing();
    m_textLabel->setVisible(isIdle && !m_text.empty());
    m_placeholderLabel->setVisible(isIdle && m_text.empty());

    std::string shown = m_text;
    if (m_isPassword) {
        shown.clear();
        for (std::size_t i = 0; i < m_text.size(); ++i)
            shown += "●";
    }
    std::ranges::replace(shown, '\n', ' ');
    showInWidth(*m_textLabel, shown, getContentSize().width - 2 * TEXT_MARGIN);
}

void EditBox::handleTouch(Ref* sender, TouchEventType type) {
    if (type == TouchEventType::ENDED) {
        scrollIntoView(*this);
        m_overhang = measureOverhang(*this);
        placeField();
        m_field->open();
    }
}

void EditBox::enterByKey() {
    handleTouch(this, TouchEventType::ENDED);
    m_field->selectAll();
}

void EditBox::onExit() {
    Widget::onExit();
    m_field->close();
}

void EditBox::setVisible(bool visible) {
    Widget::setVisible(visible);
    if (!visible)
        m_field->close();
}

void EditBox::onSizeChanged() {
    Widget::onSizeChanged();
    if (!m_field)
        return;
    const Size& size = getContentSize();
    for (Label* label : {m_textLabel, m_placeholderLabel})
        label->setPosition(TEXT_MARGIN, size.height / 2);
    refreshLabels();
    if (m_background) {
        m_background->setPreferredSize(size);
        m_background->setPosition(size.width / 2, size.height / 2);
    }
    placeField();
}

void EditBox::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (!(flags & FLAG_TRANSFORM_DIRTY) || !m_field->isEditing())
        return;
    placeField();
    // No list clips the native field: outside, it would lie over other things and take their clicks. The editing ends
    // after the drawing, since the delegate may change the screen.
    const float overhang = measureOverhang(*this);
    if (overhang > m_overhang + 1 && !isScheduled(CLOSE_KEY))
        scheduleOnce([this](float) { m_field->close(); }, 0, CLOSE_KEY);
    m_overhang = std::min(m_overhang, overhang);
}

void EditBox::placeField() {
    const SurfaceView* surface = currentSurface();
    if (!surface)
        return;
    const GLView* view = Director::getInstance()->getOpenGLView();
    const float pixelsInPoint = surface->getContentScaleFactor();
    const float scaleX = view->getScaleX() / pixelsInPoint;
    const float scaleY = view->getScaleY() / pixelsInPoint;
    const Vec2 viewport = view->getViewportRect().origin / pixelsInPoint;

    const Size& size = getContentSize();
    const Rect inScene = rectApplyAffineTransform(Rect({0, 0}, size), getNodeToWorldAffineTransform());
    const float bottomUp = inScene.getMaxY() * scaleY + viewport.y;
    m_field->setFrame({inScene.getMinX() * scaleX + viewport.x,
                       static_cast<float>(surface->getHeight()) / pixelsInPoint - bottomUp, size.width * scaleX,
                       size.height * scaleY},
                      TEXT_MARGIN * scaleX);
}

void EditBox::textFieldDidBeginEditing() {
    refreshLabels();
    // The keyboard that another field has left open won't come again by itself.
    if (currentSurface()->isKeyboardShown())
        scheduleOnce([](float) { currentSurface()->doAnimationWhenAnotherEditBeClicked(); }, 0, "keyboard");
    if (m_delegate)
        m_delegate->editBoxDidBeginEditing(this);
}

void EditBox::textFieldDidChange(const std::string& text) {
    m_text = text;
    if (m_delegate)
        m_delegate->editBoxTextChanged(this, text);
}

void EditBox::textFieldDidEndEditing(const std::string& text) {
    m_text = text;
    refreshLabels();
    KeyboardFocus::rememberEdited(*this);
    if (m_delegate)
        m_delegate->editBoxDidEndEditing(this);
    if (!m_delegate)
        return;
    const SurfaceView* surface = currentSurface();
    if (surface && surface->isTypingCancelled())
        m_delegate->editBoxCancelled(this);
    else
        m_delegate->editBoxReturn(this);
}

void EditBox::textFieldDidPressTab(bool withShift) {
    m_field->close(); // first: the delegate may change the screen
    const ReadingDirection direction = withShift ? ReadingDirection::BACKWARD : ReadingDirection::FORWARD;
    if (!openNext(direction))
        KeyboardFocus::leave(*this, direction);
}

void EditBox::textFieldDidPressReturn() {
    static_cast<void>(RefPtr<EditBox>(this).autorelease()); // the delegate and the button may remove the box
    m_field->close();
    if (isRunning() && !openNext(ReadingDirection::FORWARD))
        KeyboardFocus::pressNamed(SUBMIT_BUTTON);
}

bool EditBox::openNext(ReadingDirection direction) {
    std::vector<Widget*> boxes = findUsableWidgets();
    std::erase_if(boxes, [](const Widget* widget) { return !dynamic_cast<const EditBox*>(widget); });
    Widget* next = findNextToRead(this, direction, boxes);
    if (!next)
        return false;
    static_cast<EditBox*>(next)->enterByKey();
    return true;
}

void EditBox::keyboardWillShow(IMEKeyboardNotificationInfo& info) {
    Rect box = rectApplyTransform(Rect({0, 0}, getContentSize()), getNodeToWorldTransform());
    box.origin.y -= KEYBOARD_MARGIN;
    if (box.intersectsRect(info.end)) {
        m_keyboardOverlap = info.end.getMaxY() - box.getMinY();
        moveForKeyboard(info.duration, m_keyboardOverlap);
    }
}

void EditBox::keyboardWillHide(IMEKeyboardNotificationInfo& info) {
    moveForKeyboard(info.duration, -m_keyboardOverlap);
}

void EditBox::moveForKeyboard(float duration, float distance) {
    // The box that is edited lifts the surface; any may let it down again.
    if (distance < 0 || (m_field && m_field->isEditing()))
        currentSurface()->doAnimationWhenKeyboardMove(duration, distance);
}

} // namespace engine::ui
