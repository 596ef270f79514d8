#pragma once

#include "engine/ui/NineSliceWidget.h"

#include <string>

namespace engine {
class Label;
}

namespace engine::ui {

/// A control to tap, with a picture for each of its looks and a title in the middle. Only the first picture is needed:
/// without the others the button grows a little while it is pressed, and turns grey while it is disabled.
///
/// It has the size of the normal picture or, without one, of the title. `setClickCallback` tells of the taps.
class Button : public NineSliceWidget {
public:
    static Button* create();
    static Button* create(const std::string& normal, const std::string& pressed = {}, const std::string& disabled = {},
                          TextureSource source = TextureSource::LOCAL_FILE);

    Button();
    ~Button() override;

    using Widget::init;
    virtual bool init(const std::string& normal, const std::string& pressed, const std::string& disabled,
                      TextureSource source);
    std::string getDescription() const override;

    /// @name Pictures
    /// Empty names are ignored. The button takes the size of a new normal picture.
    /// @{
    void loadImages(const std::string& normal, const std::string& pressed, const std::string& disabled,
                    TextureSource source = TextureSource::LOCAL_FILE);
    void loadNormalImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);
    void loadPressedImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);
    void loadDisabledImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);

    void setNineSliceEnabled(bool enabled) override;
    /// The rectangles that stretch while nine-slice is on, in points from each picture's upper left corner.
    void setNormalInsets(const Rect& insets);
    void setPressedInsets(const Rect& insets);
    void setDisabledInsets(const Rect& insets);

    virtual Size getNormalImageSize() const { return m_normal.size; }
    /// Of the normal picture as it is drawn and the title, whichever is larger in each direction.
    virtual Size getNormalSize() const;

    /// How much the button grows while it is pressed, as a fraction of its size: 0.1 unless set.
    void setPressedZoom(float zoom) { m_pressedZoom = zoom; }
    /// @}

    /// @name Title
    /// @{
    void setTitleText(const std::string& text);
    /// In whole points; a fraction is cut off. A bitmap font keeps its own size.
    void setTitleFontSize(float size);
    /// A TrueType or bitmap font file, or else the name of a system font.
    void setTitleFontName(const std::string& name);
    std::string getTitleFontName() const;
    void setTitleColor(const Color3B& color);
    /// @}

    /// Gives a button that follows its renderer's size the present one.
    void refreshContentSize();

    /// Null before the first look.
    Node* getRendererNode() override;
    Size getRendererSize() const override;

protected:
    void createRenderers() override;
    void onPressStateNormal() override;
    void onPressStatePressed() override;
    void onPressStateDisabled() override;
    void onSizeChanged() override;
    Widget* createEmptyClone() const override;
    void copyOwnProperties(Widget* model) override;

private:
    enum class TitleFontKind { SYSTEM, TRUE_TYPE, BM_FONT };

    Label& title();
    void showOnly(const Picture& shown);
    /// Scales the normal picture and the title about their fitted sizes.
    void zoomBy(float zoom);

    Picture m_normal;
    Picture m_pressedPicture;
    Picture m_disabledPicture;
    float m_pressedZoom = 0.1f;

    RefPtr<Label> m_title; // null until first needed
    TitleFontKind m_titleFontKind = TitleFontKind::SYSTEM;
    int m_titleFontSize = 10;
};

} // namespace engine::ui
