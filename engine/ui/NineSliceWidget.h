#pragma once

#include "engine/ui/Widget.h"

#include <string>
#include <vector>

namespace engine::ui {

class Scale9Sprite;

/// What buttons, image views and sliders share: pictures that follow the widget's size. They are scaled as a whole, or
/// stretched as nine slices. Main thread only.
class NineSliceWidget : public Widget {
public:
    /// Off at first. While it is on, the widget keeps its custom size.
    virtual void setNineSliceEnabled(bool enabled);
    bool isNineSliceEnabled() const { return m_nineSliceEnabled; }
    /// Has no effect while nine-slice is on, if it asks for the renderer's size.
    void setUseRendererSize(bool useRendererSize) override;

protected:
    struct Picture {
        RefPtr<Scale9Sprite> renderer;
        Size size; // natural
        Rect insets;
        Vec2 scale{1, 1};               // that the last fit gave the renderer
        bool loaded = false;            // also after a file that couldn't be read
        bool needsRefit = true;         // before the next drawing
        bool alwaysFillsWidget = false; // also while the widget has the size of its renderer
    };

    NineSliceWidget();
    ~NineSliceWidget() override;

    /// Makes the renderer, a protected child. `picture` is a member of the subclass.
    void addPicture(Picture& picture, int localZOrder);
    /// False, and without effect, for an empty name. The subclass decides what the new size means to the widget.
    bool loadPicture(Picture& picture, const std::string& name, TextureSource source);
    void setPictureInsets(Picture& picture, const Rect& insets);
    /// Takes pictures and settings from a widget of the same class.
    void copyPictures(const NineSliceWidget& model);

    void refreshRenderers() override;
    void onSizeChanged() override;

private:
    void adoptPicture(Picture& picture);
    void fitPicture(Picture& picture);

    std::vector<Picture*> m_pictures;
    bool m_nineSliceEnabled = false;
    bool m_savedUsesRendererSize = true; // to return to when nine-slice is switched off
};

} // namespace engine::ui
