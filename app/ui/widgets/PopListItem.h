#pragma once

#include "engine/ui/Layout.h"

#include <string>

namespace engine::ui {
class Button;
class ImageView;
class Text;
} // namespace engine::ui

/// A row of a choice list: a text with a mark that shows whether it is the chosen one. Main thread only.
class PopListItem : public engine::ui::Layout {
public:
    static PopListItem* create(const std::string& text);

    bool init() override;

    void setSelected(bool selected);
    bool isSelected() const { return m_selected; }
    std::string getText() const;

protected:
    virtual bool init(const engine::Size& size);
    void setText(const std::string& text);

    engine::ui::Button* m_background = nullptr; // a child; takes the row's touches

private:
    // Children
    engine::ui::ImageView* m_selectedMark = nullptr;
    engine::ui::Text* m_text = nullptr;
    bool m_selected = false;
};
