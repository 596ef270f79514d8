#pragma once

#include "engine/platform/gtk/PictureArea.h"

namespace engine {

/// Leaves the picture on the graphics card, where GTK puts the window together too.
class GLPictureArea : public PictureArea {
public:
    explicit GLPictureArea(std::function<void()> onShown);
    ~GLPictureArea() override;

    void makeContextCurrent() override;
    void show(SurfaceRenderer& renderer, const PixelBox& changed) override;

private:
    void draw();

    GtkGLArea* m_area;
    SurfaceRenderer* m_renderer = nullptr;
};

} // namespace engine
