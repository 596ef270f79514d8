#pragma once

#include "engine/core/EventKeyboard.h"
#include "engine/core/EventScroll.h"
#include "engine/core/Geometry.h"
#include "engine/platform/NativeTextField.h"
#include "engine/platform/NativeWebView.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>

namespace engine {

class GLView;
class SurfaceRenderer;
struct IMEKeyboardNotificationInfo;

/// The surface that the engine draws on, together with what the user does on it: touches, typing, and the coming and
/// going of the keyboard. Here is what is the same on every host; a host derives its own.
///
/// Points are units of the window system, from the surface's top left, as it was made. It keeps that size in points; a
/// host whose window changes draws the same picture with more pixels or fewer. Main thread only.
class SurfaceView {
public:
    virtual ~SurfaceView();
    SurfaceView(const SurfaceView&) = delete;
    SurfaceView& operator=(const SurfaceView&) = delete;

    /// In pixels.
    int getWidth() const { return m_width; }
    int getHeight() const { return m_height; }
    /// Pixels in a point.
    float getContentScaleFactor() const { return m_contentScaleFactor; }

    /// Makes the engine's GL context and frame buffer current. Whoever lets the engine run outside of its ticks, in
    /// answer to the window system, calls this first: the window system draws with contexts of its own.
    void makeCurrent();
    /// The same for the surface of the director's GL view, where there is one.
    static void makeCurrentIfAny();
    /// Takes the focus from the native text field of that surface that has it, if any: what comes to lie over a page
    /// would lie under the field, and not get the keys.
    static void endTextEditingIfAny();
    /// Shows what was drawn.
    virtual void swapBuffers() = 0;
    virtual bool isShown() const = 0;
    /// Takes the pixels that the window has now. To be called between frames, with the surface current.
    virtual void followWindow() {}
    /// Shows the picture a quarter turn counter-clockwise in a window that lies on its side, or upright again. Where
    /// the window can't change its shape, as on a phone, the user turns the machine instead: the picture stays.
    virtual void setSideways(bool sideways) = 0;

    /// Views of the window system that lie on the surface and move with it. The listener must outlive the view.
    virtual std::unique_ptr<NativeTextField> createTextField(NativeTextField::Listener& listener) = 0;
    virtual std::unique_ptr<NativeWebView> createWebView(NativeWebView::Listener& listener) = 0;

    // Fingers on the surface. Ids are the host's and last as long as the finger; the mouse has one of its own, see
    // `Touch`. A new finger first ends the editing of a native text field.

    void touchBegan(std::intptr_t id, const Vec2& point);
    void touchMoved(std::intptr_t id, const Vec2& point);
    void touchEnded(std::intptr_t id, const Vec2& point);
    void touchCancelled(std::intptr_t id);
    /// For when the host won't hear of its fingers any more.
    void cancelTouches();
    /// Whether a new finger is ending the typing right now. What it lies on hears of it afterwards.
    bool isTypingEndedByTouch() const { return m_isTypingEndedByTouch; }

    /// A wheel or touchpad under a point, see `EventScroll`.
    void scrolled(EventScroll::Kind kind, const Vec2& point, const Vec2& way);

    // Keys that aren't typed into a text. The back key first ends the typing, if there is any, when it is let go.

    void keyPressed(EventKeyboard::KeyCode key);
    void keyReleased(EventKeyboard::KeyCode key);
    /// Whether the back key is ending the typing right now: what was typed isn't meant to stay.
    bool isTypingCancelled() const { return m_isTypingCancelled; }

    // Typing, while the engine itself takes text (see `IMEDispatcher`). Text is UTF-8. Marked text is still being
    // composed; whatever is typed next replaces it.

    virtual void setKeyboardVisible(bool visible) = 0;
    void insertText(const std::string& text);
    void deleteBackward();
    void setMarkedText(const std::string& text) { m_markedText = text; }
    /// Inserts the marked text as it stands.
    void unmarkText();

    // The keyboard on the screen, for the engine's text input as well as for native text fields.

    bool isKeyboardShown() const { return m_isKeyboardShown; }
    /// Where the keyboard lies from the next time on that it is shown, in points, and how many seconds it takes to get
    /// there. Until this is set the keyboard covers nothing.
    void setKeyboardFrame(const Rect& frame, float duration);
    /// Slides the surface, with all that lies on it, up by a distance in design points; 0 or less brings it back.
    void doAnimationWhenKeyboardMove(float duration, float distance);
    /// Tells everyone once more that the keyboard is shown, for a text field that took over from another.
    void doAnimationWhenAnotherEditBeClicked();

protected:
    /// The size in points. The derived class gives the surface its renderer with `createRenderer`.
    SurfaceView(const Size& size, float contentScaleFactor);

    /// Needs the host's context to be current. False, with a log line, without OpenGL ES.
    bool createRenderer();
    /// For the derived class's destructor, while its context still exists.
    void destroyRenderer();
    SurfaceRenderer* getRenderer() const { return m_renderer.get(); }
    const Size& getSize() const { return m_size; }
    /// Draws the picture with another number of pixels from now on.
    void setResolution(int width, int height);

    /// Sends the keyboard's notices when this is a change.
    void setKeyboardShown(bool shown);

    virtual void makeContextCurrent() = 0;
    /// Takes the focus from the native text field that has it, if any.
    virtual void resignTextField() = 0;
    /// Slides the surface to `offset` points above its resting place.
    virtual void moveUp(float offset, float duration) = 0;

private:
    using TouchHandler = void (GLView::*)(int, const std::intptr_t*, const float*, const float*);

    void forwardKey(EventKeyboard::KeyCode key, bool pressed);
    void forwardTouch(TouchHandler handler, std::intptr_t id, const Vec2& point);
    IMEKeyboardNotificationInfo keyboardNotice(bool shown) const;

    const Size m_size; // points
    float m_contentScaleFactor;
    int m_width; // pixels
    int m_height;
    std::unique_ptr<SurfaceRenderer> m_renderer;

    std::map<std::intptr_t, Vec2> m_touches; // last points of the fingers that are down
    std::string m_markedText;

    Rect m_keyboardFrame; // points
    float m_keyboardDuration = 0;
    bool m_isKeyboardShown = false;
    bool m_isTypingCancelled = false;
    bool m_isTypingEndedByTouch = false;
};

} // namespace engine
