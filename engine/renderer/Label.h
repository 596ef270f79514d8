#pragma once

#include "engine/core/BlendProtocol.h"
#include "engine/core/LabelProtocol.h"
#include "engine/core/Node.h"
#include "engine/core/Types.h"
#include "engine/renderer/LabelLetters.h"
#include "engine/renderer/LetterLayout.h"
#include "engine/renderer/LetterQuads.h"
#include "engine/renderer/SystemFontText.h"
#include "engine/renderer/TTFConfig.h"
#include "engine/renderer/TextAlignment.h"
#include "engine/renderer/TextCommand.h"
#include "engine/renderer/TextPainter.h"

#include <string>

namespace engine {

class EventCustom;
class EventListenerCustom;
class FontAtlas;
struct FontDefinition;
class Sprite;
class Texture2D;

enum class LabelEffect { NORMAL, OUTLINE, SHADOW, GLOW, ALL };

/// Shows a text in a TrueType font, a bitmap font, a character map or one of the system's fonts.
///
/// Setters only take note of a change. The text is laid out when the label is next drawn, measured or asked for a
/// letter. Sizes are in points unless said otherwise. A label whose font can't be had becomes an empty one in the
/// default system font.
class Label : public Node, public LabelProtocol, public BlendProtocol {
public:
    /// Empty, in the default system font.
    static Label* create();
    /// Null when the font can't be had. `dimensions` is as in `setDimensions`.
    static Label* createWithTTF(const std::string& text, const std::string& fontFile, float fontSize,
                                const Size& dimensions = Size(), TextHAlignment hAlignment = TextHAlignment::LEFT,
                                TextVAlignment vAlignment = TextVAlignment::TOP);
    static Label* createWithSystemFont(const std::string& text, const std::string& fontName, float fontSize,
                                       const Size& dimensions = Size(),
                                       TextHAlignment hAlignment = TextHAlignment::LEFT,
                                       TextVAlignment vAlignment = TextVAlignment::TOP);

    explicit Label(TextHAlignment hAlignment = TextHAlignment::LEFT, TextVAlignment vAlignment = TextVAlignment::TOP);
    ~Label() override;

    std::string getDescription() const override;

    /// @name Font
    /// @{
    virtual bool setTTFConfig(const TTFConfig& config);
    virtual const TTFConfig& getTTFConfig() const { return m_fontConfig; }
    virtual bool setBMFontFilePath(const std::string& fontFile, const Vec2& imageOffset = Vec2());
    const std::string& getBMFontFilePath() const { return m_bmFontPath; }
    /// A texture of cells, the first of which shows `startCharMap`. The sizes are in pixels.
    virtual bool setCharMap(const std::string& charMapFile, int itemWidth, int itemHeight, int startCharMap);
    virtual bool setCharMap(Texture2D* texture, int itemWidth, int itemHeight, int startCharMap);
    /// From a property list.
    virtual bool setCharMap(const std::string& plistFile);

    /// Another name or size than before also changes a label of another kind to the system font.
    virtual void setSystemFontName(const std::string& fontName);
    virtual const std::string& getSystemFontName() const { return m_systemFont; }
    virtual void setSystemFontSize(float fontSize);
    virtual float getSystemFontSize() const { return m_systemFontSize; }
    /// Changes to the system font, or draws the text in it anew.
    virtual void requestSystemFontRefresh();
    /// Takes all from a description of system-font text. What it has switched off stays as it is here.
    virtual void setFontDefinition(const FontDefinition& definition);
    /// @}

    /// @name Text and box
    /// @{
    /// Text that isn't valid UTF-8 is kept, but an atlas font goes on showing the text before.
    void setString(const std::string& text) override;
    const std::string& getString() const override { return m_utf8Text; }

    /// Lines wrap at the width, and what reaches out of the height is cut. 0 leaves that side to the text.
    void setDimensions(float width, float height);
    const Size& getDimensions() const { return m_box.size; }
    void setAlignment(TextHAlignment hAlignment, TextVAlignment vAlignment);
    TextHAlignment getHorizontalAlignment() const { return m_box.hAlignment; }
    TextVAlignment getVerticalAlignment() const { return m_box.vAlignment; }

    /// Both lay the text out first when it has changed.
    const Size& getContentSize() const override;
    Rect getBoundingBox() const override;

    /// The letter of a UTF-16 unit as a child of the label, the same one each time. Null for units without a letter and
    /// in a system font. A letter leaves when the text gets shorter than its index.
    virtual Sprite* getLetter(int letterIndex);
    /// @}

    /// @name Looks
    /// The text colour is for TrueType and system fonts; the others have the node's colour alone.
    /// @{
    virtual void setTextColor(const Color4B& color);
    const Color4B& getTextColor() const { return m_textColor; }

    /// Every font can have a shadow. `blurRadius` has no effect.
    virtual void enableShadow(const Color4B& color = Color4B::BLACK, const Size& offset = Size(2, -2),
                              int blurRadius = 0);
    /// For TrueType and system fonts. Replaces a glow.
    virtual void enableOutline(const Color4B& color, int outlineSize = -1);
    /// For TrueType fonts. Replaces an outline.
    virtual void enableGlow(const Color4B& color);
    virtual void disableEffect();
    virtual void disableEffect(LabelEffect effect);

    /// Holds until the font's next page comes into use.
    void setBlendFunc(const BlendFunc& blendFunc) override;
    const BlendFunc& getBlendFunc() const override { return m_blendFunc; }
    void setOpacityModifyRGB(bool modify) override;
    bool isOpacityModifyRGB() const override { return m_opacityModifyRGB; }
    /// @}

    void setGlobalZOrder(float globalZOrder) override;
    void setCameraMask(unsigned short mask, bool applyToChildren = true) override;
    void updateDisplayedColor(const Color3B& parentColor) override;
    void updateDisplayedOpacity(std::uint8_t parentOpacity) override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildrenWithCleanup(bool cleanup) override;

    using Node::draw;
    using Node::visit;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) override;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

protected:
    void updateColor() override;
    /// Lays the text out anew.
    virtual void updateContent();
    /// Places the letters of an atlas font.
    virtual void alignText();
    virtual void updateShaderProgram();

private:
    enum class LabelType { TTF, BMFONT, CHARMAP, STRING_TEXTURE };

    /// Back to an empty label in the default system font.
    void reset();

    // Atlas fonts

    /// Resets the label when there is no atlas.
    bool setFontAtlas(LabelType type, RefPtr<FontAtlas> atlas);
    /// Leaves the label with a system font.
    void dropFontAtlas();
    Color4B getVertexColor(const Color3B& color, std::uint8_t opacity) const;
    void onFontAtlasPurged(const EventCustom& event);
    void onFontAtlasReset(const EventCustom& event);

    // System fonts

    FontDefinition getFontDefinition() const;
    void drawSystemText();
    void drawSystemShadow();
    /// Gives the sprites what the label has.
    void dressSystemText();

    // Drawing

    void drawSelf(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags);
    /// Takes pictures of the letters that fit the screen's new scale.
    void followScreen();
    void drawShadow(const Mat4& textTransform, TextMaterial material);

    LabelType m_currentLabelType = LabelType::STRING_TEXTURE;
    TTFConfig m_fontConfig;
    std::string m_bmFontPath;
    std::string m_systemFont;
    float m_systemFontSize;

    std::string m_utf8Text;
    bool m_contentDirty = false;
    TextBox m_box;
    std::u16string m_utf16Text; // as it is laid out
    LetterLayout m_layout;

    RefPtr<FontAtlas> m_fontAtlas; // null in a system font
    LetterQuads m_quads;
    LabelLetters m_letters;
    SystemFontText m_systemText;

    // Looks.

    LabelEffect m_currLabelEffect = LabelEffect::NORMAL;
    Color4B m_textColor = Color4B::WHITE;
    Color4B m_effectColor = Color4B::BLACK;
    float m_outlineSize = 0; // of system-font text
    bool m_shadowEnabled = false;
    Color4B m_shadowColor;
    Size m_shadowOffset; // pixels
    bool m_opacityModifyRGB = false;
    bool m_opacityModifyRGBDirty = false; // set by the application
    bool m_blendFuncDirty = false;        // likewise
    BlendFunc m_blendFunc = BlendFunc::ALPHA_PREMULTIPLIED;

    // Drawing.

    bool m_insideBounds = true;
    Mat4 m_drawTransform;    // of system-font text
    Vec3 m_shadowShift;      // from the text to its shadow, as the model-view matrix sees it
    TextMaterial m_material; // without the colours
    TextPainter m_painter;

    // Held here, because the dispatcher may let go of them first.
    RefPtr<EventListenerCustom> m_purgeTextureListener;
    RefPtr<EventListenerCustom> m_resetTextureListener;
    const FontAtlas* m_purgedFontAtlas = nullptr; // only compared
};

} // namespace engine
