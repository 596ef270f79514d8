#pragma once

#include "engine/core/ProtectedNode.h"
#include "engine/ui/LayoutParameter.h"
#include "engine/ui/LayoutParameterProtocol.h"

#include <array>
#include <functional>

namespace engine {
class Event;
class EventListenerTouchOneByOne;
class EventScroll;
} // namespace engine

namespace engine::ui {

class LayoutComponent;

/// The base of every control and container. Main thread only.
///
/// A widget claims the touches that begin on it, shows itself pressed while the finger is over it, and reports a click
/// when the finger lifts there. Its ancestor widgets are offered each event first, which is how a list takes over a
/// drag that starts on a button.
///
/// Subclasses draw with nodes of their own, protected children made in `createRenderers`. The widget's size is either
/// the natural size of that drawing (its renderer) or the custom size, the one last set.
class Widget : public ProtectedNode, public LayoutParameterProtocol {
public:
    enum class TouchEventType { BEGAN = 0, MOVED = 1, ENDED = 2, CANCELLED = 3 };
    /// Whether the name of a picture is that of a file or that of a frame in the `SpriteFrameCache`.
    enum class TextureSource { LOCAL_FILE = 0, SPRITE_FRAME = 1 };
    enum class FocusDirection { LEFT = 0, RIGHT = 1, UP = 2, DOWN = 3 };

    using TouchCallback = std::function<void(Ref* sender, TouchEventType type)>;
    using ClickCallback = std::function<void(Ref* sender)>;
    /// The event code is that of the subclass's own event type.
    using GenericEventCallback = std::function<void(Ref* sender, int eventCode)>;

    static Widget* create();

    Widget();
    ~Widget() override;

    bool init() override;
    std::string getDescription() const override;

    /// @name Callbacks
    /// An empty function clears one. A callback may remove the widget from the scene.
    /// @{
    void setClickCallback(const ClickCallback& callback) { m_clickCallback = callback; }
    bool hasClickCallback() const { return static_cast<bool>(m_clickCallback); }
    void setTouchCallback(const TouchCallback& callback) { m_touchCallback = callback; }
    virtual void setGenericEventCallback(const GenericEventCallback& callback) { m_genericEventCallback = callback; }
    /// @}

    /// @name Touches
    /// @{
    /// Off at first. A widget hides the touches it claims from everything behind it.
    virtual void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return static_cast<bool>(m_touchListener); }
    bool consumesTouches() const;
    /// Where the last claimed touch began, in GL coordinates.
    const Vec2& getTouchStartPoint() const { return m_touchStartPoint; }

    /// Whether the point on the screen, seen through the camera, lies in the widget's rectangle. `hitPoint` receives
    /// the point in the widget's space.
    virtual bool hitTest(const Vec2& point, const Camera* camera, Vec3* hitPoint) const;

    virtual bool onTouchBegan(Touch* touch, Event* event);
    virtual void onTouchMoved(Touch* touch, Event* event);
    virtual void onTouchEnded(Touch* touch, Event* event);
    virtual void onTouchCancelled(Touch* touch, Event* event);

    /// Offered every event, other than a cancellation, of the widgets below before they report it.
    virtual void interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch);

    /// For a wheel or touchpad over the widget or what is inside. False leaves it to the widgets around.
    virtual bool followScroll(const EventScroll& event) { return false; }
    /// @}

    /// @name Looks
    /// @{
    /// A disabled widget, and every widget below it, claims no touch; one that it holds goes on. It also changes the
    /// look.
    virtual void setEnabled(bool enabled);
    bool isEnabled() const { return m_enabled; }
    /// The normal look, or else the disabled one.
    void setActiveLook(bool active);
    bool hasActiveLook() const { return m_activeLook; }
    void setPressed(bool pressed);
    bool isPressed() const { return m_pressed; }

    /// Mirrors the widget. The scale that the accessors show keeps its sign.
    virtual void setFlippedX(bool flipped);
    virtual bool isFlippedX() const { return m_flippedX; }
    virtual void setFlippedY(bool flipped);
    virtual bool isFlippedY() const { return m_flippedY; }

    void setScaleX(float scaleX) override;
    float getScaleX() const override;
    void setScaleY(float scaleY) override;
    float getScaleY() const override;
    void setScale(float scale) override;
    void setScale(float scaleX, float scaleY) override;
    float getScale() const override { return getScaleX(); }
    /// @}

    /// @name Size
    /// @{
    /// Sets the custom size, and re-fits the widgets below even when the size is the same.
    void setContentSize(const Size& contentSize) override;
    const Size& getCustomSize() const { return m_customSize; }
    /// The custom size becomes these fractions of the parent's size. Has an effect only in the running scene.
    virtual void setSizePercent(const Vec2& fractions);
    /// Whether the widget is as large as its renderer, instead of its custom size.
    virtual void setUseRendererSize(bool useRendererSize);
    bool usesRendererSize() const { return m_usesRendererSize; }

    /// The node that draws the widget.
    virtual Node* getRendererNode() { return this; }
    virtual Size getRendererSize() const { return m_contentSize; }

    /// @name Edges in the parent's space
    /// @{
    float getLeftEdge() const;
    float getBottomEdge() const;
    float getRightEdge() const;
    float getTopEdge() const;
    /// @}
    /// @}

    /// @name Layout
    /// @{
    /// Keeps one parameter of each kind, and makes this one current. Null is ignored.
    void setLayoutParameter(LayoutParameter* parameter);
    LayoutParameter* getLayoutParameter() const override;
    /// The component that keeps the widget's size at fractions of its parent's; attached when there is none.
    LayoutComponent* obtainLayoutComponent();
    /// @}

    /// @name Focus
    /// For navigation with direction keys. One widget at most has the focus.
    /// @{
    static Widget* focusedWidget();
    bool hasFocus() const { return m_focused; }
    bool acceptsFocus() const { return m_focusEnabled; }
    /// Moves the focus from one widget to another, either of which may be null, and sends an `EventFocus`. When the
    /// losing one doesn't have the focus, the one that has it loses it.
    static void announceFocusChange(Widget* losing, Widget* gaining);
    /// Moves the focus on from `current` and returns the widget that has it then.
    virtual Widget* findNextFocus(FocusDirection direction, Widget* current);
    /// @}

    /// A copy with copies of the child widgets; other child nodes are left out. Its callbacks are the same, but for the
    /// generic one.
    Widget* duplicate();

    void onEnter() override;
    void onExit() override;

    using ProtectedNode::visit;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) override;

protected:
    enum class PressState { NONE = -1, NORMAL = 0, PRESSED = 1 };

    /// @name For subclasses to draw with
    /// @{
    virtual void createRenderers() {}
    /// Runs before each drawing: the place to fit the renderers to what has changed.
    virtual void refreshRenderers() {}
    virtual void onPressStateNormal() {}
    virtual void onPressStatePressed() {}
    virtual void onPressStateDisabled() {}

    /// To be called when the renderer's size has changed.
    void applyRendererSize(const Size& rendererSize);
    /// Brings the widget's colour and opacity to renderers that are new.
    void reapplyColorAndOpacity();
    /// The program states of the normal and of the disabled look.
    static GLProgramState* plainProgramState();
    static GLProgramState* grayProgramState();
    /// @}

    /// Re-fits the child widgets.
    virtual void onSizeChanged();
    /// Applies the widget's own size and position anew.
    void refitToParent();

    /// The end of a touch over the widget: Ended, then the click.
    virtual void dispatchReleaseEvent();
    /// The end of any other touch.
    virtual void dispatchCancelEvent();
    /// Offers an event to the parent if that is a widget, to which it lends the hit camera.
    void passTouchToParent(TouchEventType type, Widget* sender, Touch* touch);

    virtual Widget* createEmptyClone() const;
    virtual void copyOwnProperties(Widget* model) {}
    virtual void cloneChildrenFrom(Widget* model);
    void copyPropertiesFrom(Widget* model);

    bool m_enabled = true;
    bool m_activeLook = true;
    bool m_pressed = false; // the claimed touch is over the widget
    bool m_hit = false;     // the last touch that began was claimed
    bool m_usesRendererSize = false;
    bool m_passesTouchesToParent = true;
    bool m_flippedX = false;
    bool m_flippedY = false;
    bool m_focused = false;
    bool m_focusEnabled = true;
    PressState m_pressState = PressState::NONE; // the look last shown

    Size m_customSize;
    Vec2 m_touchStartPoint;
    RefPtr<Camera> m_hitCamera; // the one that the claimed touch came through
    RefPtr<EventListenerTouchOneByOne> m_touchListener;

    TouchCallback m_touchCallback;
    ClickCallback m_clickCallback;
    GenericEventCallback m_genericEventCallback;

private:
    bool canBeTouched() const;
    bool isTouchedAt(const Vec2& point, const Camera* camera) const;
    bool areAncestorsEnabled() const;
    bool isInsideClippingAncestors(const Vec2& point, const Camera* camera) const;
    void reportTouch(TouchEventType type);

    std::array<RefPtr<LayoutParameter>, 3> m_layoutParameters; // by kind
    LayoutParameter::Kind m_layoutParameterKind = LayoutParameter::Kind::NONE;
};

} // namespace engine::ui
