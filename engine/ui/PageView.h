#pragma once

#include "engine/ui/Layout.h"

#include <functional>

namespace engine::ui {

/// Shows one of several pages, each as large as the view. The user drags them; on release the view slides to the page
/// that is nearest. Main thread only.
class PageView : public Layout {
public:
    enum class Direction {
        HORIZONTAL = 0, ///< the next page lies on the right
        VERTICAL = 1,   ///< the next page lies below
    };
    enum class EventType {
        PAGE_TURNED = 0, ///< a slide has ended, be it to the page that was there before
    };
    using PageTurnCallback = std::function<void(Ref* sender, EventType type)>;

    static PageView* create();

    PageView();
    ~PageView() override;

    bool init() override;
    std::string getDescription() const override;

    /// Null and a widget that is a page already are ignored.
    void appendPage(Widget* page);
    const Vector<Widget*>& getPages() const { return m_pages; }
    /// Slides there. An index out of range is ignored.
    void turnToPage(std::ptrdiff_t index);
    /// -1 without pages.
    std::ptrdiff_t getCurrentPage() const { return m_currentPage; }

    /// Pages are always placed by the view.
    void setLayoutType(LayoutType) override {}
    LayoutType getLayoutType() const override { return LayoutType::ABSOLUTE; }
    void applyLayout() override;

    /// @name The way of a drag
    /// @{
    /// Moves all pages, but not beyond the first or the last one; false when that cut the way short.
    virtual bool dragPages(const Vec2& offset);
    virtual void handleDrag(Touch* touch);
    virtual void handleDragEnd(Touch* touch);
    /// @}

    void onTouchMoved(Touch* touch, Event* event) override;
    void onTouchEnded(Touch* touch, Event* event) override;
    void onTouchCancelled(Touch* touch, Event* event) override;
    void interceptChildTouch(TouchEventType type, Widget* sender, Touch* touch) override;

    void onEnter() override;
    void update(float seconds) override;

protected:
    void onSizeChanged() override;
    Widget* createEmptyClone() const override;
    void copyOwnProperties(Widget* model) override;
    void cloneChildrenFrom(Widget* model) override;

    /// How the view behaves: for subclasses to set before the first page is added.
    struct Behavior {
        Direction direction = Direction::HORIZONTAL;
        float turnThreshold = 0; // points to drag until the page turns; 0 stands for half a page
        PageTurnCallback pageTurnCallback;
    };
    Behavior m_behavior;

private:
    enum class DragDirection { LEFT = 0, RIGHT = 1, UP = 2, DOWN = 3 };

    bool isVertical() const { return m_behavior.direction == Direction::VERTICAL; }
    /// The view's extent, and a vector's part, along the direction of the pages.
    float getPageLength() const { return isVertical() ? m_contentSize.height : m_contentSize.width; }
    float along(const Vec2& vector) const { return isVertical() ? vector.y : vector.x; }
    Vec2 alongVector(float distance) const { return isVertical() ? Vec2(0, distance) : Vec2(distance, 0); }

    void placePages();
    void shiftPages(const Vec2& offset);
    void stepPageTurn(float seconds);
    void firePageTurned();

    Vector<Widget*> m_pages;
    std::ptrdiff_t m_currentPage = -1;
    DragDirection m_dragDirection = DragDirection::LEFT;

    bool m_turning = false;
    float m_turnDistance = 0; // points still to go
    float m_turnSpeed = 0;    // points a second
};

} // namespace engine::ui
