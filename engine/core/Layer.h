#pragma once

#include "engine/core/EventKeyboard.h"
#include "engine/core/Node.h"
#include "engine/core/Touch.h"

#include <vector>

namespace engine {

struct Acceleration;
class Event;
class EventListener;
class EventListenerAcceleration;
class EventListenerKeyboard;

/// A node as large as the window that can listen to touches, keys and the accelerometer.
///
/// Each kind of input is off at first. Switched on, it calls the handlers below while the layer is running.
class Layer : public Node {
public:
    Layer();
    ~Layer() override;

    bool init() override;
    std::string getDescription() const override;

    /// @name Touches
    /// One by one, a touch belongs to the layer when `onTouchBegan` returns true; all at once, the other four handlers
    /// receive what no such listener took.
    /// @{
    void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return m_touchEnabled; }
    virtual void setTouchMode(Touch::DispatchMode mode);
    virtual Touch::DispatchMode getTouchMode() const { return m_touchMode; }
    /// Whether touches that belong to the layer are hidden from what lies behind it. Only one by one.
    virtual void setConsumesTouches(bool consumesTouches);
    virtual bool consumesTouches() const { return m_consumesTouches; }

    virtual bool onTouchBegan(Touch* touch, Event* event) { return true; }
    virtual void onTouchMoved(Touch* touch, Event* event) {}
    virtual void onTouchEnded(Touch* touch, Event* event) {}
    virtual void onTouchCancelled(Touch* touch, Event* event) {}

    virtual void onTouchesBegan(const std::vector<Touch*>& touches, Event* event) {}
    virtual void onTouchesMoved(const std::vector<Touch*>& touches, Event* event) {}
    virtual void onTouchesEnded(const std::vector<Touch*>& touches, Event* event) {}
    virtual void onTouchesCancelled(const std::vector<Touch*>& touches, Event* event) {}
    /// @}

    /// @name Accelerometer
    /// @{
    /// Switches the device's sensor too, for everyone.
    virtual void setAccelerometerEnabled(bool enabled);
    virtual bool isAccelerometerEnabled() const { return m_accelerometerEnabled; }
    /// Seconds between two samples. Only counts while the layer is running with its accelerometer on.
    virtual void setAccelerometerInterval(double interval);

    virtual void onAcceleration(Acceleration* acceleration, Event* event) {}
    /// @}

    /// @name Keyboard
    /// @{
    virtual void setKeyboardEnabled(bool enabled);
    virtual bool isKeyboardEnabled() const { return m_keyboardEnabled; }
    /// The keypad is the keyboard.
    virtual void setKeypadEnabled(bool enabled) { setKeyboardEnabled(enabled); }
    virtual bool isKeypadEnabled() const { return m_keyboardEnabled; }

    virtual void onKeyPressed(EventKeyboard::KeyCode keyCode, Event* event) {}
    virtual void onKeyReleased(EventKeyboard::KeyCode keyCode, Event* event) {}
    /// @}

private:
    RefPtr<EventListener> makeTouchListener();
    void restartTouches();

    bool m_touchEnabled = false;
    bool m_accelerometerEnabled = false;
    bool m_keyboardEnabled = false;
    bool m_consumesTouches = true;
    Touch::DispatchMode m_touchMode = Touch::DispatchMode::ALL_AT_ONCE;
    // Others may have taken them from the dispatcher already: only a reference keeps the pointers valid.
    RefPtr<EventListener> m_touchListener;
    RefPtr<EventListenerKeyboard> m_keyboardListener;
    RefPtr<EventListenerAcceleration> m_accelerationListener;
};

} // namespace engine
