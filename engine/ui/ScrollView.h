#pragma once

#include "engine/ui/DragHistory.h"
#include "engine/ui/Layout.h"

#include <functional>

namespace engine::ui {

class ScrollViewBar;

/// Shows a part of a larger area, its inner container, which the user drags. After a quick release the content goes on
/// with decaying speed, and stops at its ends. Main thread only.
///
/// The child operations and the layout type are those of the inner container. Touches that begin on a widget inside
/// belong to that widget until the finger has gone some way; then the widget is released and the content follows.
class ScrollView : public Layout {
public:
    /// `NONE` leaves both axes free, but only for drags that begin on no widget inside.
    enum class Direction { NONE = 0, VERTICAL = 1, HORIZONTAL = 2, BOTH = 3 };

    enum class EventType {
        // A drag step brought this end of the content to the view's edge, or would have gone beyond. Sent again with
        // each further step.
        REACHED_TOP = 0,
        REACHED_BOTTOM = 1,
        REACHED_LEFT = 2,
        REACHED_RIGHT = 3,
        SCROLLING = 4, ///< a drag step moved the content
        // Content that was dragged beyond its end springs back: the direction of its movement.
        BOUNCING_TOP = 5,
        BOUNCING_BOTTOM = 6,
        BOUNCING_LEFT = 7,
        BOUNCING_RIGHT = 8,
        INNER_CONTAINER_MOVED = 9, ///< the content was placed, for whatever reason, if only where it was
    };
    using ScrollEventCallback = std::function<void(Ref* sender, EventType type)>;

    /// Vertical.
    static ScrollView* create();

    ScrollView();
    ~ScrollView() override;

    bool init() override;
    std::string getDescription() const override;

    virtual void setDirection(Direction direction);
    Direction getDirection() const { return m_direction; }
    /// The generic event callback hears of the same events.
    virtual void setScrollEventCallback(const ScrollEventCallback& callback) { m_scrollEventCallback = callback; }

    /// @name Content
    /// @{
    Layout* innerContainer() const { return m_innerContainer.get(); }
    /// The size of the content, which is at least that of the view. Its top stays where it is. A new size of the view
    /// brings the content back to its top.
    void resizeInnerContainer(const Size& size);
    /// 0 shows the top of the content and 100 its bottom.
    void jumpToVerticalPercent(float percent);
    /// Scrolls until the widget, which is somewhere inside, is in the view.
    void reveal(const Widget& widget);
    /// Places the content's lower left corner in the view.
    void jumpInnerContainerTo(const Vec2& position);

    using Layout::addChild;
    void addChild(Node* child, int localZOrder, int tag) override;
    void addChild(Node* child, int localZOrder, const std::string& name) override;
    Node* getChildByTag(int tag) const override;
    Node* getChildByName(const std::string& name) const override;
    Vector<Node*>& getChildren() override;
    const Vector<Node*>& getChildren() const override;
    std::ptrdiff_t getChildrenCount() const override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildren() override;
    void removeAllChildrenWithCleanup(bool cleanup) override;

    void setLayoutType(LayoutType type) override;
    LayoutType getLayoutType() const override;
    void applyLayout() override;
    Widget* findNextFocus(FocusDirection direction, Widget* current) override;
    /// @}

    /// @name Scroll bars
    /// One for each axis that scrolls.
    /// @{
    virtual void createScrollBars();
    virtual void removeScrollBars();
    void setScrollBarThickness(float thickness);
    void setScrollBarAutoHide(bool autoHide);
    /// @}

    /// @name The way of a drag
    /// Subclasses may replace each step.
    /// @{
    /// Moves the content with the finger. False when the step reached an end on both axes.
    virtual bool scrollChildren(float dx, float dy);
    virtual void startBounceOrInertia();
    virtual void handlePress(Touch* touch);
    virtual void handleMove(Touch* touch);
    virtual void handleRelease(Touch* touch);
    /// @}

    bool onTouchBegan(Touch* touch, Event* event) override;
    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;
    void interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) override;
    bool followScroll(const EventScroll& event) override;

    void onEnter() override;
    void update(float seconds) override;

protected:
    void createRenderers() override;
    void onSizeChanged() override;
    Widget* createEmptyClone() const override;
    void copyOwnProperties(Widget* model) override;

    /// How the view behaves: for subclasses to set.
    struct Behavior {
        float childTouchThreshold = 7.0f / 160; // inches
        bool inertia = true;
        bool bounce = false; // the content can be dragged beyond its ends, and springs back
    };
    Behavior m_behavior;

private:
    struct Boundary {
        float top = 0;
        float bottom = 0;
        float left = 0;
        float right = 0;
    };

    struct Inertia {
        bool running = false;
        Vec2 startVelocity; // points a second
        float duration = 0;
        float elapsed = 0; // passes faster beyond an end
    };

    struct Bounce {
        bool running = false;
        Vec2 startPosition;
        Vec2 distance;
        float elapsed = 0;
    };

    void placeInnerContainer(const Vec2& position);
    void shiftInnerContainer(const Vec2& offset);
    /// The correction that the content would need after a move by `offset` to be within the view's edges.
    Vec2 outOfBoundaryAmount(const Vec2& offset) const;
    bool isOutOfBoundaryVertically() const;
    bool isOutOfBoundaryHorizontally() const;

    void stopMoving();
    void startInertia(const Vec2& speed);
    void stepInertia(float seconds);
    void stepGlide(float seconds);
    bool startBounceBack();
    void stepBounceBack(float seconds);

    float computeDragDistance(const Vec2& from, const Vec2& to) const;
    /// Leaves out the axis that doesn't scroll.
    Vec2 alongDirection(const Vec2& vector) const;
    void fireScrollEvent(EventType type);

    template <typename Operation>
    void forEachScrollBar(Operation operation) const;

    RefPtr<Layout> m_innerContainer;
    Direction m_direction = Direction::VERTICAL;
    Boundary m_boundary;
    DragHistory m_dragHistory;
    Inertia m_inertia;
    Bounce m_bounce;
    Vec2 m_glide; // what is left of the way that the wheel or `reveal` asked for
    RefPtr<ScrollViewBar> m_verticalScrollBar;
    RefPtr<ScrollViewBar> m_horizontalScrollBar;
    ScrollEventCallback m_scrollEventCallback;
};

} // namespace engine::ui
