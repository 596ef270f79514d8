#pragma once

#include "engine/core/ProtectedNode.h"
#include "engine/ui/ScrollView.h"

namespace engine {
class Sprite;
}

namespace engine::ui {

/// The thin bar that shows which part of a scroll view's content is visible: it lies along the right or the lower edge
/// and fades out after the scrolling. Main thread only.
class ScrollViewBar : public ProtectedNode {
public:
    /// For a vertical or a horizontal bar. The view owns it.
    static ScrollViewBar* create(ScrollView* view, ScrollView::Direction direction);

    ScrollViewBar(ScrollView* view, ScrollView::Direction direction);
    ~ScrollViewBar() override;

    bool init() override;

    /// Shows the bar where the content is now. `outOfBoundary` is how far the content was dragged beyond its end.
    virtual void followScroll(const Vec2& outOfBoundary);
    /// The bar doesn't fade while a finger is down.
    void noteTouchDown();
    void noteTouchUp();

    /// The distance of the bar's middle line and of its ends from the view's edges.
    void setCornerOffset(const Vec2& offset);
    Vec2 getCornerOffset() const;
    void setThickness(float thickness);
    float getThickness() const;
    void setAutoHide(bool autoHide);
    /// Takes over everything that was set on another bar.
    void copyLook(const ScrollViewBar& model);

    /// The opacity of the bar while it is shown. Takes effect when the content next moves.
    void setOpacity(std::uint8_t opacity) override { m_shownOpacity = opacity; }
    std::uint8_t getOpacity() const override { return m_shownOpacity; }

    void onEnter() override;
    void update(float seconds) override;

private:
    bool isVertical() const { return m_direction == ScrollView::Direction::VERTICAL; }
    void show(std::uint8_t opacity);

    ScrollView* m_view;
    ScrollView::Direction m_direction;
    RefPtr<Sprite> m_upperCap;
    RefPtr<Sprite> m_lowerCap;
    RefPtr<Sprite> m_body;

    std::uint8_t m_shownOpacity = 102;
    float m_marginFromBoundary = 20;
    float m_marginForLength = 20;
    bool m_touching = false;
    bool m_autoHide = true;
    float m_autoHideTime = 0.2f;   // seconds
    float m_autoHideRemaining = 0; // 0 when hidden
};

} // namespace engine::ui
