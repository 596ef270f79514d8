#pragma once

#include "engine/ui/Layout.h"

#include <string>

namespace engine::ui {
class ImageView;
class Text;
} // namespace engine::ui

/// What the rows of a settings page share: a title at the left, and mostly a value and an arrow at the right. As wide
/// as the screen and 100 points high. Main thread only.
class SettingsRow : public engine::ui::Layout {
public:
    static constexpr float HEIGHT = 100;

    bool init() override;

    /// A line under the row.
    void addSeparator();

protected:
    void addTitle(const std::string& title);
    void addValue(const std::string& value);
    void addArrow();

    /// Cuts a text that would run into the title.
    std::string fitValue(const std::string& value) const;

    // Children, null until added
    engine::ui::Text* m_titleText = nullptr;
    engine::ui::Text* m_valueText = nullptr;
    engine::ui::ImageView* m_arrow = nullptr;
};
