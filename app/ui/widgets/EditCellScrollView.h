#pragma once

#include "engine/ui/Layout.h"

#include <array>
#include <functional>
#include <string>

namespace engine::ui {
class Text;
}

/// A wheel of numbers that the user drags, flicks or turns with the mouse's wheel. It turns without end, comes to rest
/// on whole rows, and shows three of them. Main thread only.
class EditCellScrollView : public engine::ui::Layout {
public:
    static EditCellScrollView* create(const engine::Size& size);

    /// Both ends are included.
    void setRange(int min, int max, int value);
    /// The one in the middle row; 0 before there is a range.
    int getValue() const { return m_value; }
    /// Stops the wheel at a value of its range.
    void resetToValue(int value);

    /// Runs with the wheel each time the user has turned it and it rests.
    void setSelectCallback(const std::function<void(engine::Ref*)>& callback) { m_callback = callback; }

    void update(float seconds) override;
    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void onTouchMoved(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;
    void onTouchCancelled(engine::Touch* touch, engine::Event* event) override;
    /// A row for each notch.
    bool followScroll(const engine::EventScroll& event) override;

private:
    static constexpr int LABEL_COUNT = 5; // one row above and one below those that show

    enum class Direction { NONE, UP, DOWN };

    void setup(const engine::Size& size);
    void placeRows();
    /// `steps` after the value, or before it when negative.
    int stepValue(int value, int steps) const;
    /// Brings labels that have left the wheel to its other end, and reads the middle row.
    void wrapLabels();
    void settle();
    void reportTurn();

    struct Row {
        engine::ui::Text* label = nullptr; // a child of the content
        int value = 0;
    };
    void showValue(Row& row, int value);

    engine::Node* m_content = nullptr; // a child, which moves
    std::array<Row, LABEL_COUNT> m_rows;
    int m_rowHeight = 0; // points

    int m_min = 0;
    int m_max = -1; // no range yet
    int m_value = 0;

    bool m_dragging = false;
    Direction m_direction = Direction::NONE;
    float m_dragTime = 0; // seconds
    float m_notches = 0;  // that are no whole row yet
    std::function<void(engine::Ref*)> m_callback;
};
