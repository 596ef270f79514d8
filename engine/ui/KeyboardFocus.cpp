#include "engine/ui/KeyboardFocus.h"

#include "engine/core/DesktopKeys.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerKeyboard.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/EventScroll.h"
#include "engine/platform/GLView.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Scale9Sprite.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/WidgetFinder.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

namespace engine::ui {

namespace {

constexpr std::intptr_t FINGER = -1; // no other has this id
constexpr int RING_Z_ORDER = 10000;
constexpr float SMALL = 100; // widgets of that size have the ring around them, others inside
constexpr float RING_DISTANCE = 8;

KeyboardFocus* s_current = nullptr;

/// After the last one comes the first again. Null starts there, as does one that can't be used any more.
Widget* findNext(const Widget* from, ReadingDirection direction) {
    const std::vector<Widget*> widgets = findUsableWidgets();
    if (std::find(widgets.begin(), widgets.end(), from) == widgets.end())
        from = nullptr;
    Widget* next = findNextToRead(from, direction, widgets);
    return next ? next : findNextToRead(nullptr, direction, widgets);
}

/// Null when there is none on that side.
Widget* findNeighbour(const Widget& from, const Vec2& side) {
    constexpr float DETOUR = 2; // what lies straight ahead is nearer
    Widget* nearest = nullptr;
    float leastDistance = 0;
    for (Widget* widget : findUsableWidgets()) {
        const Vec2 way = getMiddle(*widget) - getMiddle(from);
        const float ahead = way.x * side.x + way.y * side.y;
        const float distance = ahead + DETOUR * std::abs(way.x * side.y - way.y * side.x);
        if (ahead > 1 && (!nearest || distance < leastDistance)) {
            nearest = widget;
            leastDistance = distance;
        }
    }
    return nearest;
}

Node* findMiddleNode() {
    Director* director = Director::getInstance();
    const Size& size = director->getWinSize();
    return director->getEventDispatcher()->findTouchedNode(Vec2(size.width / 2, size.height / 2));
}

bool scrollsLists(EventKeyboard::KeyCode key) {
    return key == desktop_keys::PAGE_UP || key == desktop_keys::PAGE_DOWN || key == desktop_keys::HOME ||
           key == desktop_keys::END;
}

/// False when no list around the node scrolls up and down.
bool scrollList(Node* node, EventKeyboard::KeyCode key) {
    constexpr float PAGE = 0.9f; // of what is shown, so that people see where they were
    const bool isPage = key == desktop_keys::PAGE_UP || key == desktop_keys::PAGE_DOWN;
    const bool isUp = key == desktop_keys::PAGE_UP || key == desktop_keys::HOME;
    for (; node; node = node->getParent()) {
        auto* list = dynamic_cast<ScrollView*>(node);
        if (!list || list->getDirection() == ScrollView::Direction::HORIZONTAL)
            continue;
        const float height = list->getContentSize().height;
        const float way = isPage ? PAGE * height : list->innerContainer()->getContentSize().height;
        const float notches = way / std::pow(height, 2.0f / 3); // see `ScrollView::followScroll`
        const EventScroll event(isPage ? EventScroll::Kind::WHEEL : EventScroll::Kind::FINGERS, Vec2(),
                                Vec2(0, isUp ? -notches : notches));
        if (list->followScroll(event))
            return true;
    }
    return false;
}

bool scrollAnyList(Widget* focused, EventKeyboard::KeyCode key) {
    if (scrollList(focused, key) || scrollList(findMiddleNode(), key))
        return true;
    // One at the side, such as a menu.
    const std::vector<Widget*> widgets = findUsableWidgets();
    return std::ranges::any_of(widgets, [key](Widget* widget) { return scrollList(widget, key); });
}

} // namespace

void KeyboardFocus::start(const std::string& ringPicture) {
    // Lives as long as the listeners.
    const auto focus = std::make_shared<KeyboardFocus>(ringPicture);
    EventDispatcher* dispatcher = Director::getInstance()->getEventDispatcher();
    auto* keys = EventListenerKeyboard::create();
    keys->onKeyPressed = [focus](KeyCode key, Event* event) { event->setStopped(focus->onKeyPressed(key)); };
    keys->onKeyReleased = [focus](KeyCode key, Event* event) { event->setStopped(focus->onKeyReleased(key)); };
    dispatcher->addListenerWithFixedPriority(keys, -1);
    auto* touches = EventListenerTouchOneByOne::create();
    touches->onTouchBegan = [focus](Touch*, Event*) {
        focus->onTouched();
        return false;
    };
    dispatcher->addListenerWithFixedPriority(touches, -1);
}

KeyboardFocus::KeyboardFocus(const std::string& ringPicture) : m_ring(makeRef<Scale9Sprite>()) {
    m_ring->init();
    m_ring->initFromFile(ringPicture);
    s_current = this;
}

KeyboardFocus::~KeyboardFocus() {
    if (s_current == this)
        s_current = nullptr;
}

void KeyboardFocus::leave(const Widget& widget, ReadingDirection direction) {
    if (s_current)
        s_current->moveTo(findNext(&widget, direction));
}

void KeyboardFocus::pressNamed(const std::string& name) {
    if (!s_current)
        return;
    const std::vector<Widget*> widgets = findUsableWidgets();
    const auto widget = std::ranges::find(widgets, name, &Widget::getName);
    if (widget == widgets.end())
        return;
    s_current->press(**widget);
    s_current->release();
}

bool KeyboardFocus::isPressing() {
    return s_current && s_current->m_heldKey != KeyCode::NONE;
}

void KeyboardFocus::rememberEdited(const Widget& box) {
    if (s_current)
        s_current->m_edited = &box;
}

bool KeyboardFocus::onKeyPressed(KeyCode key) {
    Widget* focused = getFocused();
    switch (key) {
    case KeyCode::TAB:
        moveTo(findNext(focused ? focused : m_edited, ReadingDirection::FORWARD));
        return true;
    case KeyCode::BACK_TAB:
        moveTo(findNext(focused ? focused : m_edited, ReadingDirection::BACKWARD));
        return true;
    case KeyCode::LEFT:
    case KeyCode::RIGHT:
    case KeyCode::UP:
    case KeyCode::DOWN: {
        if (moveSlider(focused, key))
            return true;
        const Vec2 side = key == KeyCode::LEFT    ? Vec2(-1, 0)
                          : key == KeyCode::RIGHT ? Vec2(1, 0)
                          : key == KeyCode::UP    ? Vec2(0, 1)
                                                  : Vec2(0, -1);
        moveTo(focused ? findNeighbour(*focused, side) : findNext(nullptr, ReadingDirection::FORWARD));
        return true;
    }
    case KeyCode::ENTER:
    case KeyCode::SPACE:
        if (focused && m_heldKey == KeyCode::NONE && !dynamic_cast<Slider*>(focused)) {
            m_heldKey = key;
            press(*focused);
        }
        return focused != nullptr;
    default:
        return scrollsLists(key) && scrollAnyList(focused, key);
    }
}

/// The listener hears of the end once, however long the key was held.
bool KeyboardFocus::moveSlider(Widget* focused, KeyCode key) {
    auto* slider = dynamic_cast<Slider*>(focused);
    if (!slider || (key != KeyCode::LEFT && key != KeyCode::RIGHT))
        return false;
    m_movedSlider = slider;
    slider->moveByKey(key == KeyCode::LEFT ? -1 : 1);
    return true;
}

bool KeyboardFocus::onKeyReleased(KeyCode key) {
    if (m_movedSlider && (key == KeyCode::LEFT || key == KeyCode::RIGHT)) {
        const RefPtr<Slider> slider = std::exchange(m_movedSlider, nullptr);
        if (slider->isRunning())
            slider->finishKeys();
        return true;
    }
    if (m_heldKey == KeyCode::NONE || key != m_heldKey)
        return false;
    release();
    m_heldKey = KeyCode::NONE;
    return true;
}

void KeyboardFocus::onTouched() {
    if (m_heldKey != KeyCode::NONE)
        return; // it is the own finger
    hideRing();
    m_edited = nullptr;
}

Widget* KeyboardFocus::getFocused() const {
    auto* widget = dynamic_cast<Widget*>(m_ring->getParent());
    return widget && widget->isRunning() && isWithinReach(*widget) ? widget : nullptr;
}

void KeyboardFocus::hideRing() {
    if (auto* widget = dynamic_cast<Widget*>(m_ring->getParent()))
        widget->removeProtectedChild(m_ring);
}

void KeyboardFocus::moveTo(Widget* widget) {
    if (!widget)
        return;
    hideRing();
    scrollIntoView(*widget);
    if (auto* box = dynamic_cast<EditBox*>(widget)) {
        box->enterByKey(); // its caret shows where people are
        return;
    }
    const Size& size = widget->getContentSize();
    const auto* slider = dynamic_cast<const Slider*>(widget);
    const Size shown =
        slider ? Size(size.width + slider->getThumbSize().width, std::max(size.height, slider->getThumbSize().height))
               : size;
    const float margin = std::min(shown.width, shown.height) < SMALL / 2 ? 2 * RING_DISTANCE : 0;
    m_ring->setPreferredSize({shown.width + margin, shown.height + margin});
    m_ring->setPosition(Vec2(size.width / 2, size.height / 2));
    widget->addProtectedChild(m_ring, RING_Z_ORDER);
}

void KeyboardFocus::press(Widget& widget) {
    const Director* director = Director::getInstance();
    GLView* view = director->getOpenGLView();
    if (!view)
        return;
    scrollIntoView(widget);
    // Whoever is quick presses while the lists around still bring it into view.
    for (Node* node = widget.getParent(); node; node = node->getParent())
        if (auto* list = dynamic_cast<ScrollView*>(node))
            list->update(1);
    const Vec2 point = director->convertFromGL(getMiddle(widget));
    const Rect& viewport = view->getViewportRect();
    m_pressedPoint =
        Vec2(viewport.origin.x + point.x * view->getScaleX(), viewport.origin.y + point.y * view->getScaleY());
    view->handleTouchesBegin(1, &FINGER, &m_pressedPoint.x, &m_pressedPoint.y);
}

void KeyboardFocus::release() {
    if (GLView* view = Director::getInstance()->getOpenGLView())
        view->handleTouchesEnd(1, &FINGER, &m_pressedPoint.x, &m_pressedPoint.y);
}

} // namespace engine::ui
