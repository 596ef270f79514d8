#pragma once

#include "engine/platform/SurfaceView.h"

#include <gtk/gtk.h>

#include <memory>

namespace engine {

/// The surface in a window. Keeps the size in points that the window had at first; when the window changes, the
/// picture, and whatever lies on it, is scaled to fit and keeps its shape.
class SurfaceViewGtk : public SurfaceView {
public:
    /// Fills the window, shows it and waits until it has its size. The window outlives the surface. Null, with a log
    /// line, without OpenGL ES.
    static std::unique_ptr<SurfaceViewGtk> create(GtkWindow* window);
    ~SurfaceViewGtk() override;

    void swapBuffers() override;
    bool isShown() const override;
    void setKeyboardVisible(bool visible) override;

    /// Native text fields and web views lie in here, over the picture, placed in points. They move and scale with it.
    GtkFixed* getContainer() const { return m_container; }

    /// Frames that the window has shown.
    int getShownFrames() const { return m_shownFrames; }

protected:
    void makeContextCurrent() override;
    void resignTextField() override;
    void moveUp(float offset, float duration) override;

private:
    struct Lift {
        float from = 0; // points
        float to = 0;
        gint64 start = 0;    // monotonic microseconds
        gint64 duration = 0; // microseconds
    };

    /// `frame` is the window's content, with a layout manager of ours.
    SurfaceViewGtk(GtkWindow* window, GtkWidget* frame, const Size& size, float contentScaleFactor);

    void connectSignals();
    void createTextInput();
    float currentLift() const;
    void layOutContainer(int width, int height) const;
    void handleEvent(GdkEvent* event);
    void drawToWindow();
    /// Follows the focus: it lies in a text field, on the surface, or elsewhere.
    void updateKeyboard();

    GtkWindow* m_window;
    GtkWidget* m_frame;
    GtkFixed* m_container;
    GtkGLArea* m_area;
    GtkIMContext* m_inputMethod;
    GtkEventController* m_keyController;

    bool m_takesText = false; // the engine asked for the keyboard
    Lift m_lift;
    int m_shownFrames = 0;
};

} // namespace engine
