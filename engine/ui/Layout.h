#pragma once

#include "engine/core/Color.h"
#include "engine/ui/LayoutFocus.h"
#include "engine/ui/LayoutProtocol.h"
#include "engine/ui/Widget.h"

#include <memory>
#include <string>

namespace engine {
class LayerColor;
}

namespace engine::ui {

class Scale9Sprite;
class ScissorClipping;
class StencilClipping;

/// A widget that holds others: it may place them, draw a background behind them and cut off what stands over its edges.
/// Main thread only.
///
/// The children are placed before the next drawing after one was added or removed, or the layout's own size changed.
/// When only a child changed (its size, margin or parameter), the owner calls `layoutNow`.
class Layout : public Widget, public LayoutProtocol {
public:
    enum class LayoutType {
        ABSOLUTE = 0,   ///< children stay where they are put
        VERTICAL = 1,   ///< from the top, see `LinearLayoutParameter`
        HORIZONTAL = 2, ///< from the left, see `LinearLayoutParameter`
        RELATIVE = 3,   ///< see `RelativeLayoutParameter`
    };
    enum class ClippingType {
        STENCIL = 0, ///< any shape on the screen, at the price of a draw call
        SCISSOR = 1, ///< cheaper, but only for layouts that are not rotated
    };
    enum class BackgroundColorType { NONE = 0, SOLID = 1, GRADIENT = 2 };

    /// An empty layout without size, with its anchor in the lower left corner.
    static Layout* create();

    Layout();
    ~Layout() override;

    bool init() override;
    std::string getDescription() const override;

    /// @name Background
    /// Colours and opacities also hold for a background that is switched on later. The image lies over the colour.
    /// @{
    void setBackgroundColorType(BackgroundColorType type);
    void setBackgroundColor(const Color3B& color);
    /// From the top to the bottom.
    void setBackgroundGradientColors(const Color3B& start, const Color3B& end);
    void setBackgroundOpacity(std::uint8_t opacity);
    /// In its own size in the middle of the layout, unless it is stretched as nine slices. An empty name is ignored.
    void setBackgroundImage(const std::string& name, TextureSource source = TextureSource::LOCAL_FILE);
    void setBackgroundImageNineSlice(bool nineSlice);
    /// For the image that is shown: another image starts with its own.
    void setBackgroundImageInsets(const Rect& insets);
    void setBackgroundImageOpacity(std::uint8_t opacity);
    /// @}

    /// @name Clipping
    /// @{
    virtual void setClippingEnabled(bool enabled);
    virtual bool isClippingEnabled() const { return m_clippingEnabled; }
    void setClippingType(ClippingType type);
    /// @}

    /// @name Placing the children
    /// @{
    /// Gives each child widget a layout parameter of the kind that the type needs, unless its current one is.
    virtual void setLayoutType(LayoutType type);
    virtual LayoutType getLayoutType() const { return m_layoutType; }
    /// Places the children at once.
    virtual void layoutNow();

    void applyLayout() override;
    LayoutManager* createLayoutManager() override;
    Size getLayoutContentSize() const override { return m_contentSize; }
    Vector<Node*> getLayoutElements() const override { return m_children; }
    /// @}

    using Widget::addChild;
    void addChild(Node* child, int localZOrder, int tag) override;
    void addChild(Node* child, int localZOrder, const std::string& name) override;
    void removeChild(Node* child, bool cleanup = true) override;
    void removeAllChildrenWithCleanup(bool cleanup) override;

    void onEnter() override;
    using Widget::visit;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) override;
    void setCameraMask(unsigned short mask, bool applyToChildren = true) override;

    /// Moves along the children, into nested layouts and out to the layouts above.
    Widget* findNextFocus(FocusDirection direction, Widget* current) override;

protected:
    void onSizeChanged() override;
    Widget* createEmptyClone() const override;
    void copyOwnProperties(Widget* model) override;

    bool m_layoutDirty = true;
    /// While a scroll view handles a touch that a child claimed.
    bool m_intercepting = false;
    LayoutFocus m_focus{*this};

private:
    friend class LayoutFocus;

    void prepareForChild(Node* child);
    void ensureLayoutParameter(Widget* child) const;
    void createBackgroundImage();
    void fitBackgroundImage();
    void updateClipping();
    /// In world points, cut to that of the clipping layouts above.
    Rect computeClipRect() const;

    LayoutType m_layoutType = LayoutType::ABSOLUTE;

    bool m_clippingEnabled = false;
    ClippingType m_clippingType = ClippingType::STENCIL;
    // The one in use, while clipping is on.
    std::unique_ptr<StencilClipping> m_stencilClipping;
    std::unique_ptr<ScissorClipping> m_scissorClipping;

    BackgroundColorType m_backgroundColorType = BackgroundColorType::NONE;
    RefPtr<LayerColor> m_colorLayer; // a LayerGradient for that type, null without colour
    Color3B m_backgroundColor = Color3B::WHITE;
    Color3B m_gradientStartColor = Color3B::WHITE;
    Color3B m_gradientEndColor = Color3B::WHITE;
    std::uint8_t m_backgroundOpacity = 255;

    RefPtr<Scale9Sprite> m_backgroundImage; // null until first needed
    std::string m_backgroundImageName;
    TextureSource m_backgroundImageSource = TextureSource::LOCAL_FILE;
    Rect m_backgroundImageInsets;
    bool m_backgroundImageNineSlice = false;
    std::uint8_t m_backgroundImageOpacity = 255;
};

} // namespace engine::ui
