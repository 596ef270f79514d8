#pragma once

#include "engine/platform/SurfaceView.h"
#include "engine/platform/gtk/PictureArea.h"
#include "engine/platform/gtk/SlidingFrame.h"

#include <gtk/gtk.h>

#include <memory>
#include <optional>
#include <set>

namespace engine {

/// The surface in a window. It keeps the size in points that the window had at first; when the window changes, whatever
/// lies on the picture is scaled to fit, and the picture itself is drawn at the window's own pixels.
class SurfaceViewGtk : public SurfaceView {
public:
    /// Fills the window, shows it and waits until it has its size, if possible the wanted one, in points. The surface
    /// owns the window from now on. Null, with a log line, without OpenGL ES; the window is gone then too.
    static std::unique_ptr<SurfaceViewGtk> create(GtkWindow* window, const Size& wantedSize);
    ~SurfaceViewGtk() override;

    void swapBuffers() override;
    bool isShown() const override;
    void followWindow() override;
    void setSideways(bool sideways) override { m_frame->setSideways(sideways); }
    void setKeyboardVisible(bool visible) override;
    std::unique_ptr<NativeTextField> createTextField(NativeTextField::Listener& listener) override;
    std::unique_ptr<NativeWebView> createWebView(NativeWebView::Listener& listener) override;

    /// Native text fields and web views lie in here, over the picture, placed in points. They move and scale with it.
    GtkFixed* getContainer() const { return m_container; }

    /// How many frames the window has shown. A picture that stays the same counts with each frame, but is drawn once.
    int getShownFrames() const { return m_shownFrames; }

protected:
    void makeContextCurrent() override { m_picture->makeContextCurrent(); }
    void resignTextField() override;
    void moveUp(float offset, float duration) override;

private:
    SurfaceViewGtk(GtkWindow* window, std::unique_ptr<SlidingFrame> frame);

    void createTextInput();
    void createScrolling();
    void handleScroll(double x, double y, EventScroll::Kind kind);
    /// Where the event happened, in the surface's points.
    std::optional<Vec2> findPoint(GdkEvent* event) const;
    /// Touches and the mouse's first button.
    bool handleEvent(GdkEvent* event);
    bool handleTypedKey(guint key);
    /// Sees every key first: Return counts once, however long it is held. What it brought up isn't closed by it too.
    void createAllKeys();
    bool isHeldReturn(guint key);
    /// The keys of the screen, as opposed to those of a text: wherever the focus is, if nothing there wants them.
    void createScreenKeys();
    void releaseScreenKey(guint key);
    /// Follows the focus: the keyboard belongs to native text fields, to the engine, or to neither.
    void updateKeyboard();
    bool isTextFieldFocused() const;

    GtkWindow* m_window;
    std::unique_ptr<SlidingFrame> m_frame;
    GtkFixed* m_container;
    std::unique_ptr<PictureArea> m_picture;
    GtkWidget* m_area; // its widget
    GtkIMContext* m_inputMethod = nullptr;
    GtkEventController* m_keyController = nullptr;
    GtkEventController* m_allKeys = nullptr;
    GtkEventController* m_screenKeys = nullptr;
    GtkEventController* m_scrolling = nullptr;

    Vec2 m_scrolledPoint;          // in the surface's points
    guint m_pressedKey = 0;        // the last one, until any is released
    std::set<guint> m_heldKeys;    // pressed in this window; quick fingers hold several
    bool m_takesText = false;      // the engine asked for the keyboard
    bool m_isPictureShown = false; // the last one of the engine
    int m_shownFrames = 0;
};

} // namespace engine
