#pragma once

#include "engine/core/EventKeyboard.h"
#include "engine/core/Geometry.h"
#include "engine/core/RefPtr.h"
#include "engine/ui/ReadingOrder.h"

#include <string>

namespace engine::ui {

class Scale9Sprite;
class Slider;
class Widget;

/// Lets people use the widgets without a mouse. Tab goes from one to the next as people read, the arrows to the nearest
/// on that side, and Return and Space press the one in the ring. Left and right move a slider's thumb. The ring comes
/// with the first of these keys and goes with the next touch. Page Up, Page Down, Home and End scroll the list around
/// the ring, or else the one in the middle of the screen, or else any. Main thread only.
class KeyboardFocus {
public:
    /// From now on, with a nine-slice picture as the ring.
    static void start(const std::string& ringPicture);
    /// Goes on from a widget that kept the keys to itself, if this was started.
    static void leave(const Widget& widget, ReadingDirection direction);

    /// As a finger would, if this was started and the widget can be used now.
    static void pressNamed(const std::string& name);
    /// Whether a key holds a widget down.
    static bool isPressing();

    /// An edit box whose typing has ended: the next one comes after it.
    static void rememberEdited(const Widget& box);

    explicit KeyboardFocus(const std::string& ringPicture);
    ~KeyboardFocus();
    KeyboardFocus(const KeyboardFocus&) = delete;
    KeyboardFocus& operator=(const KeyboardFocus&) = delete;

private:
    using KeyCode = EventKeyboard::KeyCode;

    /// False for keys that mean nothing here now.
    bool onKeyPressed(KeyCode key);
    bool onKeyReleased(KeyCode key);
    void onTouched();
    bool moveSlider(Widget* focused, KeyCode key);

    /// Null while the ring isn't shown.
    Widget* getFocused() const;
    void moveTo(Widget* widget);
    void hideRing();
    /// With a finger of its own, so that a key does what a touch would do.
    void press(Widget& widget);
    void release();

    RefPtr<Scale9Sprite> m_ring;       // a child of the widget that has the focus
    const Widget* m_edited = nullptr;  // may be gone
    KeyCode m_heldKey = KeyCode::NONE; // while it presses a widget
    RefPtr<Slider> m_movedSlider;      // while a key moves it
    Vec2 m_pressedPoint;               // pixels from the frame's top left
};

} // namespace engine::ui
