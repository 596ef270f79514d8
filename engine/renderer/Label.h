#pragma once

#include "engine/core/BlendProtocol.h"
#include "engine/core/LabelProtocol.h"
#include "engine/core/Node.h"
#include "engine/core/Types.h"
#include "engine/renderer/CustomCommand.h"
#include "engine/renderer/QuadCommand.h"
#include "engine/renderer/TTFConfig.h"
#include "engine/renderer/TextAlignment.h"

#include <cstddef>
#include <string>
#include <unordered_map>
#include <vector>

namespace engine {

class EventCustom;
class EventListenerCustom;
class FontAtlas;
struct FontDefinition;
class LabelLetter;
class Sprite;
class Texture2D;
class TextureAtlas;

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

    virtual void setSystemFontName(const std::string& fontName);
    virtual const std::string& getSystemFontName() const { return m_systemFont; }
    virtual void setSystemFontSize(float fontSize);
    virtual float getSystemFontSize() const { return m_systemFontSize; }
    /// Makes the next layout use the system font, whatever the label shows now.
    virtual void requestSystemFontRefresh() { m_systemFontDirty = true; }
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
    const Size& getDimensions() const { return m_labelDimensions; }
    void setAlignment(TextHAlignment hAlignment, TextVAlignment vAlignment);
    TextHAlignment getHorizontalAlignment() const { return m_hAlignment; }
    TextVAlignment getVerticalAlignment() const { return m_vAlignment; }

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
    friend class LabelTextFormatter;

    enum class LabelType { TTF, BMFONT, CHARMAP, STRING_TEXTURE };

    /// What the layout knows of a UTF-16 unit. Positions are the upper left corner of the letter's picture, from the
    /// start of its line and the top of the first line.
    struct LetterInfo {
        char16_t utf16Char = 0;
        bool valid = false; // has a letter
        float positionX = 0;
        float positionY = 0;
        int lineIndex = 0;
        std::ptrdiff_t atlasIndex = -1; // of its quad, if it has one
    };

    void reset();
    bool isContentStale() const { return m_systemFontDirty || m_contentDirty; }
    bool isPlainTextured() const {
        return m_currentLabelType == LabelType::BMFONT || m_currentLabelType == LabelType::CHARMAP;
    }

    // Atlas fonts

    bool useAtlas(LabelType type, RefPtr<FontAtlas> atlas);
    void setFontAtlas(RefPtr<FontAtlas> atlas, bool distanceFieldEnabled, bool useA8Shader);
    void dropFontAtlas();
    void addPages();
    void computeAlignmentOffset();
    void updateQuads();
    /// Cuts off what reaches out of the box; `top` is the picture's upper edge in the label.
    void cutToBox(Rect& picture, float& top) const;
    void updateLetterSprites();
    /// Gives a letter its picture, its quad and its place.
    void placeLetterSprite(LabelLetter& letter, const LetterInfo& info);
    void paintQuads(Color3B color, std::uint8_t opacity);
    void onFontAtlasPurged(const EventCustom& event);
    void onFontAtlasReset(const EventCustom& event);

    // System fonts

    FontDefinition getFontDefinition() const;
    void createTextSprite();
    void createShadowSprite();
    RefPtr<Sprite> createSpriteForText(const FontDefinition& definition);
    void adoptSprite(Sprite& sprite);

    // Drawing

    /// Moves a transform by less than a pixel, so that upright text of natural size falls exactly on the pixels.
    Mat4 alignToPixels(const Mat4& modelView) const;
    void onDraw();
    void drawShadow();
    void drawPages(const Mat4& modelView);

    LabelType m_currentLabelType = LabelType::STRING_TEXTURE;
    bool m_contentDirty = false;
    bool m_systemFontDirty = false;
    std::u16string m_utf16Text;
    std::string m_utf8Text;

    std::string m_bmFontPath;
    TTFConfig m_fontConfig;
    std::string m_systemFont;
    float m_systemFontSize = 0;

    RefPtr<FontAtlas> m_fontAtlas;                          // null in a system font
    std::vector<RefPtr<TextureAtlas>> m_pages;              // the quads on each page of the font atlas
    std::unordered_map<int, RefPtr<LabelLetter>> m_letters; // those handed out, by index; they are children too
    RefPtr<Sprite> m_textSprite;                            // the whole text in a system font
    RefPtr<Sprite> m_shadowNode;

    // Box and layout.

    TextHAlignment m_hAlignment = TextHAlignment::LEFT;
    TextVAlignment m_vAlignment = TextVAlignment::TOP;
    Size m_labelDimensions;
    std::vector<LetterInfo> m_lettersInfo; // one for each unit of the text laid out last
    std::vector<int> m_horizontalKernings; // pixels; may belong to a shorter text
    std::vector<float> m_linesWidth;
    std::vector<float> m_linesOffsetX;
    float m_commonLineHeight = 0; // pixels
    float m_textDesiredHeight = 0;
    float m_letterOffsetY = 0;
    float m_tailoredTopY = 0; // what stands out of these is cut
    float m_tailoredBottomY = 0;

    // Looks.

    LabelEffect m_currLabelEffect = LabelEffect::NORMAL;
    Color4B m_textColor = Color4B::WHITE;
    Color4F m_textColorF = Color4F::WHITE;
    Color4F m_effectColorF = Color4F::BLACK;
    float m_outlineSize = 0; // of system-font text
    bool m_shadowEnabled = false;
    Size m_shadowOffset; // pixels
    Color4B m_shadowColor;
    bool m_useDistanceField = false;
    bool m_useA8Shader = false;
    bool m_opacityModifyRGB = false;
    bool m_blendFuncDirty = false;
    BlendFunc m_blendFunc = BlendFunc::ALPHA_PREMULTIPLIED;

    // Drawing.

    bool m_insideBounds = true;
    int m_uniformEffectColor = -1;
    int m_uniformTextColor = -1;
    Mat4 m_drawTransform;
    Vec3 m_shadowShift; // from the text to its shadow, in the space of the model-view matrix
    QuadCommand m_quadCommand;
    CustomCommand m_customCommand;

    // Kept, because the dispatcher may let go of them first.
    RefPtr<EventListenerCustom> m_purgeTextureListener;
    RefPtr<EventListenerCustom> m_resetTextureListener;
    const FontAtlas* m_purgedFontAtlas = nullptr; // only compared
};

} // namespace engine
