#pragma once

#include "engine/core/BlendProtocol.h"
#include "engine/core/Node.h"
#include "engine/core/Types.h"

#include <string>
#include <vector>

namespace engine {

class Sprite;
class SpriteBatchNode;
class SpriteFrame;
} // namespace engine

namespace engine::ui {

/// Draws a picture that can grow without distorting its border. Cap insets cut it into nine slices: the corners keep
/// their size, the edges stretch in one direction and the centre in both.
///
/// With nine-slice off it draws the picture whole and at its natural size, and the owner scales the node instead. The
/// slices and the whole picture are no children of the node.
class Scale9Sprite : public Node, public BlendProtocol {
public:
    enum class State {
        NORMAL,
        GRAY, // the picture's luminance alone
    };

    /// Empty, with nine-slice on.
    static Scale9Sprite* create();
    /// Empty when the file can't be loaded.
    static Scale9Sprite* create(const std::string& file);
    /// Null when `SpriteFrameCache` has no such frame.
    static Scale9Sprite* createFromFrameName(const std::string& name);

    Scale9Sprite();
    ~Scale9Sprite() override;

    /// @name Initialisers
    /// Each may also give a new picture to a node in use. The node takes the picture's size.
    ///
    /// Rectangles are in points from the upper left corner: `rect` in the texture, the insets' stretching part in the
    /// picture. An empty `rect` stands for the whole texture, empty insets for the middle third. `offset` and
    /// `originalSize` are those of a trimmed picture, as in `SpriteFrame`.
    /// @{
    bool init() override;
    /// True, and without effect, when the file can't be loaded.
    virtual bool initFromFile(const std::string& file, const Rect& rect = Rect(), const Rect& capInsets = Rect());
    virtual bool initFromFile(const Rect& capInsets, const std::string& file);
    virtual bool initFromFrame(SpriteFrame* frame, const Rect& capInsets = Rect());
    /// False, and without effect, when `SpriteFrameCache` has no such frame.
    virtual bool initFromFrameName(const std::string& name, const Rect& capInsets = Rect());
    virtual bool initFromBatchNode(SpriteBatchNode* batchNode, const Rect& rect, const Rect& capInsets);
    virtual bool initFromBatchNode(SpriteBatchNode* batchNode, const Rect& rect, bool rotated, const Rect& capInsets);
    /// A null sprite changes nothing. Without insets those of a nine-patch picture hold.
    virtual bool initWithSprite(Sprite* sprite, const Rect& rect, const Rect& capInsets);
    virtual bool initWithSprite(Sprite* sprite, const Rect& rect, bool rotated, const Rect& capInsets);
    virtual bool initWithSprite(Sprite* sprite, const Rect& rect, bool rotated, const Vec2& offset,
                                const Size& originalSize, const Rect& capInsets);
    /// @}

    /// @name Picture
    /// @{
    /// Like `initWithSprite`, but leaves the insets of a nine-patch picture aside. False without any picture.
    virtual bool resetSprite(Sprite* sprite, const Rect& rect, bool rotated, const Rect& capInsets);
    virtual bool resetSprite(Sprite* sprite, const Rect& rect, bool rotated, const Vec2& offset,
                             const Size& originalSize, const Rect& capInsets);
    virtual void setFrame(SpriteFrame* frame, const Rect& capInsets = Rect());
    /// The whole picture; null when there is none.
    Sprite* getSprite() const { return m_wholeImage.get(); }

    /// Keeps the node's size.
    void setCapInsets(const Rect& capInsets);
    /// Switching it on gives the node the picture's size.
    void setNineSliceEnabled(bool enabled);
    void setPreferredSize(const Size& size) { setContentSize(size); }
    /// @}

    void setState(State state);
    /// Holds until the next picture.
    void setBlendFunc(const BlendFunc& blendFunc) override;
    const BlendFunc& getBlendFunc() const override { return m_blendFunc; }

    /// @name Mirroring
    /// A mirrored node has a negative scale inside. The setters and getters of the scale don't show it.
    /// @{
    virtual void setFlippedX(bool flipped);
    virtual bool isFlippedX() const { return m_flippedX; }
    virtual void setFlippedY(bool flipped);
    virtual bool isFlippedY() const { return m_flippedY; }
    void setScaleX(float scaleX) override;
    float getScaleX() const override;
    void setScaleY(float scaleY) override;
    float getScaleY() const override;
    void setScale(float scale) override;
    void setScale(float scaleX, float scaleY) override;
    float getScale() const override { return getScaleX(); }
    /// @}

    void setContentSize(const Size& size) override;
    void setAnchorPoint(const Vec2& anchorPoint) override;
    void setCameraMask(unsigned short mask, bool applyToChildren = true) override;

    using Node::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

protected:
    void updateColor() override;

private:
    struct Slice {
        RefPtr<Sprite> sprite;
        int column; // from the left
        int row;    // from the top
    };

    void cutSlices();
    void dropSlices();
    void placeSlices();
    void placeWholeImage();
    /// Gives new images what they share with the node.
    void dressImages();
    void updateProgram();
    template <typename Operation>
    void forEachImage(Operation operation) const;

    RefPtr<Sprite> m_wholeImage;
    std::vector<Slice> m_slices; // in drawing order; empty while nine-slice is off
    bool m_nineSliceEnabled = true;
    bool m_positionsDirty = true;
    bool m_ninePatch = false; // the picture's outermost pixels are marks and not shown
    bool m_flippedX = false;
    bool m_flippedY = false;
    State m_state = State::NORMAL;
    BlendFunc m_blendFunc = BlendFunc::ALPHA_NON_PREMULTIPLIED;

    // The picture, in points.
    Rect m_spriteRect;
    bool m_rotated = false;
    Vec2 m_offset;
    Size m_originalSize;
    Rect m_capInsets; // as asked for

    // What the slices were cut to.
    Size m_topLeftSize;
    Size m_centerSize;
    Size m_bottomRightSize;
    Vec2 m_centerOffset; // from the middle of the centre slice to that of its visible part
};

} // namespace engine::ui
