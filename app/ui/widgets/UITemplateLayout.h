#pragma once

#include "engine/core/Color.h"
#include "engine/ui/Layout.h"

#include <cstdint>
#include <string>

class CustomText;

/// A title, a paragraph or a line, the static content of most screens. Main thread only.
///
/// A text is loaded once into a fresh template, white and in the language's font. One that is too wide wraps, and the
/// template becomes as high as the text.
class UITemplateLayout : public engine::ui::Layout {
public:
    static UITemplateLayout* create();
    /// The line between two rows.
    static UITemplateLayout* createSeparator(float width);
    /// `margin` points are left free at both ends.
    static UITemplateLayout* createLine(const engine::Size& size, const engine::Color3B& color, std::uint8_t opacity,
                                        int margin);
    /// Anchored in the middle of its left edge.
    static UITemplateLayout* createColorBlock(const engine::Size& size, const engine::Color3B& color,
                                              std::uint8_t opacity);

    /// @name Titles, in the middle
    /// @{
    void loadTitle(const engine::Size& size, const std::string& text);
    void loadSmallTitle(const engine::Size& size, const std::string& text);
    /// @}

    /// @name Left-aligned texts, as large as the template is high
    /// @{
    void loadLeftText(const engine::Size& size, const std::string& text);
    void loadLeftTextAtMargin(const engine::Size& size, const std::string& text);
    void loadMarginText(const engine::Size& size, const std::string& text);
    /// Takes its height from the text in any case.
    void loadWrappedLeftText(const engine::Size& size, const std::string& text);
    /// In the small font size.
    void loadSmallLeftText(const engine::Size& size, const std::string& text);
    /// @}

    /// @name Changes after loading
    /// Without effect when the template has no such text. The template keeps its size.
    /// @{
    void setLeftText(const std::string& text);
    void setLeftTextFontSize(int size);
    void setTitleColor(const engine::Color3B& color);
    void setTitleFontSize(int size);
    /// @}

    /// Null unless loaded.
    CustomText* getTitle() const { return m_title; }
    CustomText* getLeftText() const { return m_leftText; }

private:
    /// Wraps a text that is wider than the limit.
    CustomText* loadText(const engine::Size& size, const std::string& text, int fontSize, const engine::Vec2& anchor,
                         float x, float widthLimit);
    CustomText* loadCentered(const engine::Size& size, const std::string& text, int fontSize, float widthLimit);

    // Children
    CustomText* m_leftText = nullptr;
    CustomText* m_title = nullptr;
};
