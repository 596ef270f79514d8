#pragma once

#include "engine/ui/Layout.h"

#include <string>

namespace engine::ui {
class ImageView;
class Text;
} // namespace engine::ui

/// A row of a list, which the screen can highlight as the picked one. Main thread only.
class ListItemLayout : public engine::ui::Layout {
public:
    enum class State { NORMAL, UNTOUCHABLE, HIGHLIGHTED };

    static ListItemLayout* createIconItem(const engine::Size& size, const std::string& icon, const std::string& value);
    static ListItemLayout* createArrowItem(const engine::Size& size, const std::string& title,
                                           const std::string& value);
    /// Without an arrow.
    static ListItemLayout* createTextItem(const engine::Size& size, const std::string& title, const std::string& value);

    /// An empty text is shown as unknown.
    void setValueText(const std::string& text);

    /// A new row takes no touches until its state first changes.
    void setItemState(State state);
    State getItemState() const { return m_state; }
    /// Only for a row that is highlighted.
    void resetHighlight();

private:
    static engine::RefPtr<ListItemLayout> createWithSize(const engine::Size& size);
    engine::ui::Text* addText(const std::string& string, float fontSize, float anchorX, float x);
    void addArrow();
    void addSeparator();

    engine::ui::Text* m_valueText = nullptr; // a child
    float m_valueWidth = 0;                  // at most
    State m_state = State::NORMAL;
};
