#pragma once

#include "engine/core/Color.h"
#include "engine/ui/Layout.h"

#include <cstdint>
#include <string>

namespace engine::ui {
class ImageView;
class Text;
} // namespace engine::ui

/// A text on a coloured block, which grows with a text of several lines. Main thread only.
class BGTextLayout : public engine::ui::Layout {
public:
    static BGTextLayout* createLeft(const engine::Size& size, const std::string& text, float fontSize);
    /// The text begins at the block's edge.
    static BGTextLayout* createCentered(const engine::Size& size, const std::string& text, float fontSize);
    /// The block fills the layout, and leaves the layout's size alone when it grows.
    static BGTextLayout* createFullHeight(const engine::Size& size, const std::string& text, float fontSize);

    engine::ui::ImageView* getBackground() const { return m_background; }
    engine::ui::Text* getText() const { return m_text; }

private:
    struct Style {
        float height;      // of the block, as a fraction of the layout's
        float indentation; // of the text, as a fraction of the block's width
        float margin;      // added to it, in points
        bool grows;
    };

    static BGTextLayout* create(const Style& style, const engine::Size& size, const std::string& text, float fontSize);
    void wrapText(float width);

    engine::ui::ImageView* m_background = nullptr; // a child
    engine::ui::Text* m_text = nullptr;            // a child of the background
};
