#pragma once

#include "engine/core/Color.h"
#include "engine/platform/gtk/PictureArea.h"

#include <vector>

namespace engine {

/// Reads the picture back and hands it to GTK as images, one for each band of rows: GTK draws, and sends to the
/// display, only those that were replaced.
class CairoPictureArea : public PictureArea {
public:
    /// OpenGL ES without a window. Null, with a log line, where there is none.
    static GdkGLContext* createContext(GdkDisplay* display);

    CairoPictureArea(GdkDisplay* display, std::function<void()> onShown);
    ~CairoPictureArea() override;

    void makeContextCurrent() override;
    void show(SurfaceRenderer& renderer, const PixelBox& changed) override;

    /// For the widget.
    void draw(GtkSnapshot* snapshot) const;

private:
    struct FreeNode {
        void operator()(GskRenderNode* node) const { gsk_render_node_unref(node); }
    };
    using Band = std::unique_ptr<GskRenderNode, FreeNode>;

    Band readBand(int top);

    GdkGLContext* m_context;
    int m_width = 0; // of the picture, in pixels
    int m_height = 0;
    std::vector<Band> m_bands;   // from the top
    std::vector<Color4B> m_rows; // as the GL gives them
};

} // namespace engine
