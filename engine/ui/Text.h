#pragma once

#include "engine/renderer/TextAlignment.h"
#include "engine/ui/Widget.h"

#include <string>

namespace engine {
class Label;
}

namespace engine::ui {

/// Shows a text. It is as large as the text, unless `setUseRendererSize(false)` lets it keep a size of its own; then
/// the text wraps and is scaled to fill that.
class Text : public Widget {
public:
    /// Draws in the label's own font until the font is set.
    static Text* create();
    static Text* create(const std::string& text, const std::string& fontName, float fontSize);

    Text();
    ~Text() override;

    using Widget::init;
    virtual bool init(const std::string& text, const std::string& fontName, float fontSize);
    std::string getDescription() const override;

    void setString(const std::string& text);
    const std::string& getString() const;

    /// A TrueType font file, or else the name of a system font.
    void setFontName(const std::string& name);
    const std::string& getFontName() const { return m_fontName; }
    /// In points. TrueType fonts are drawn in whole ones.
    void setFontSize(float size);
    float getFontSize() const { return m_fontSize; }
    void setTextColor(const Color4B& color);

    /// The box that the text wraps in. 0 leaves that side to the text.
    void setLabelDimensions(const Size& dimensions);
    const Size& getLabelDimensions() const;
    void setHorizontalAlignment(TextHAlignment alignment);
    TextHAlignment getHorizontalAlignment() const;
    void setVerticalAlignment(TextVAlignment alignment);
    TextVAlignment getVerticalAlignment() const;

    /// The size of the text without a box.
    virtual Size getAutoRenderSize();

    Node* getRendererNode() override;
    Size getRendererSize() const override;

protected:
    void createRenderers() override;
    void refreshRenderers() override;
    void onSizeChanged() override;
    Widget* createEmptyClone() const override;
    void copyOwnProperties(Widget* model) override;

private:
    enum class FontKind { SYSTEM, TRUE_TYPE };

    void setFont(const std::string& name, float size);
    void onLabelChanged();
    void fitLabelToSize();

    RefPtr<Label> m_label;
    FontKind m_fontKind = FontKind::SYSTEM;
    std::string m_fontName = "Thonburi";
    float m_fontSize = 10;
    bool m_needsRefit = true; // before the next drawing
};

} // namespace engine::ui
