#pragma once

#include "engine/ui/Layout.h"

#include <string>

namespace engine::ui {
class Text;
}

/// The title of a screen, with room for a button at each end. Main thread only.
class TopBar : public engine::ui::Layout {
public:
    static TopBar* create(const std::string& title);

    bool init() override;

    void setTitle(const std::string& title);

    /// Takes the place of the button before; null leaves the end empty.
    void setLeftButton(engine::ui::Widget* button);
    void setRightButton(engine::ui::Widget* button);
    void setLeftButtonVisible(bool visible);
    void setRightButtonVisible(bool visible);

    engine::ui::Text* getTitle() const { return m_title; }
    engine::ui::Widget* getLeftButton() const { return m_leftButton; }
    engine::ui::Widget* getRightButton() const { return m_rightButton; }

private:
    void loadTitle(const std::string& title);
    void replaceButton(engine::ui::Widget*& current, engine::ui::Widget* button, const engine::Vec2& position);

    // Children
    engine::ui::Text* m_title = nullptr;
    engine::ui::Widget* m_leftButton = nullptr;
    engine::ui::Widget* m_rightButton = nullptr;
};
