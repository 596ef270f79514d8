#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <memory>
#include <utility>

namespace engine {

struct PixelBox;
class SurfaceRenderer;

/// The widget that shows the engine's picture, and the GL context that the engine draws it with. Without a graphics
/// card the picture goes to the window as plain pixels, since each GL layer on the way would cost as much as drawing
/// it.
class PictureArea {
public:
    /// To be called before GTK shows its first window: lets GTK draw without GL where there is no graphics card, unless
    /// the user has chosen otherwise.
    static void chooseDrawing(GdkDisplay* display);
    /// For a window on the screen. `onShown` is called after each frame of the window that has the picture in it.
    static std::unique_ptr<PictureArea> create(GtkWindow* window, std::function<void()> onShown);

    virtual ~PictureArea() = default;
    PictureArea(const PictureArea&) = delete;
    PictureArea& operator=(const PictureArea&) = delete;

    GtkWidget* getWidget() const { return m_widget; }
    /// Once the widget is in its window.
    virtual void makeContextCurrent() = 0;
    /// Brings the picture into the window's next frame. It differs from the last one in `changed`. The context is
    /// current, and the renderer outlives the widget's place in the window.
    virtual void show(SurfaceRenderer& renderer, const PixelBox& changed) = 0;

protected:
    PictureArea(GtkWidget* widget, std::function<void()> onShown) : m_widget(widget), m_onShown(std::move(onShown)) {}

    void reportShown() const { m_onShown(); }

private:
    GtkWidget* m_widget; // its parent's
    std::function<void()> m_onShown;
};

} // namespace engine
