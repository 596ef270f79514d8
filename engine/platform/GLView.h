#pragma once

#include "engine/core/EventScroll.h"
#include "engine/core/EventTouch.h"
#include "engine/core/Geometry.h"
#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"

#include <array>
#include <cstdint>
#include <map>

namespace engine {

class SurfaceView;
class Touch;

/// How the design resolution is laid over the frame.
enum class ResolutionPolicy {
    EXACT_FIT = 0,    ///< stretched over the frame, each side by itself
    NO_BORDER = 1,    ///< covers the frame, keeps its shape, edges are cut
    SHOW_ALL = 2,     ///< inside the frame, keeps its shape, with bars
    FIXED_HEIGHT = 3, ///< keeps its height, its width follows the frame
    FIXED_WIDTH = 4,  ///< keeps its width, its height follows the frame
    UNSPECIFIED = 5,
};

/// The engine's side of the surface that it draws on. Knows how design points, in which all scenes are built, lie on
/// the frame's pixels, and turns the fingers on the surface into touch events. Main thread only.
class GLView : public Ref {
public:
    static constexpr int MAX_TOUCHES = 15;

    ~GLView() override;

    /// Stops the ticks and gives up the surface. Nothing can be drawn after that.
    virtual void end() = 0;
    /// Shows the frame that was drawn.
    virtual void swapBuffers() = 0;
    /// Opens or closes the keyboard for the engine's own text input, see `IMEDispatcher`.
    virtual void setKeyboardVisible(bool visible) = 0;
    /// False while the user can't see the surface: frames need not be drawn then.
    virtual bool isShown() const = 0;
    /// Pixels for each unit of the window system.
    virtual float getContentScaleFactor() const = 0;
    /// Null after the end.
    virtual SurfaceView* getNativeView() const = 0;
    /// Runs before each frame.
    virtual void pollPlatformEvents() {}

    /// The surface's size in pixels.
    const Size& getFrameSize() const { return m_frameSize; }
    /// Sets the design resolution to the same size; scales and viewport wait for `setDesignResolutionSize`.
    void setFrameSize(float width, float height);
    /// Spreads the same design area over a frame of more pixels or fewer.
    void changeResolution(const Size& frameSize);

    /// Lays a design resolution over the frame and tells the director. Sizes with an empty side are ignored.
    void setDesignResolutionSize(float width, float height, ResolutionPolicy policy);
    const Size& getDesignResolutionSize() const { return m_designResolutionSize; }
    ResolutionPolicy getResolutionPolicy() const { return m_resolutionPolicy; }

    /// The part of the design resolution that lies inside the frame.
    Size getVisibleSize() const;
    Vec2 getVisibleOrigin() const;
    Rect getVisibleRect() const;

    /// Pixels for each design point.
    float getScaleX() const { return m_scaleX; }
    float getScaleY() const { return m_scaleY; }
    /// Where the design resolution lies, in pixels from the frame's bottom left.
    const Rect& getViewportRect() const { return m_viewportRect; }

    /// The viewport of the cameras that draw to the screen, see `Camera::defaultViewport`.
    void setViewportInPoints(float x, float y, float width, float height);

    void setScissorInPoints(float x, float y, float width, float height);
    Rect getScissorRect() const;
    bool isScissorEnabled() const;

    // Touches, in batches of `count`. Ids are the platform's and last from a finger's begin to its end or cancel; x and
    // y are pixels from the frame's top left. Listeners have run when these return. Unknown fingers are skipped, and so
    // is every finger beyond MAX_TOUCHES.

    void handleTouchesBegin(int count, const std::intptr_t* ids, const float* xs, const float* ys);
    void handleTouchesMove(int count, const std::intptr_t* ids, const float* xs, const float* ys);
    void handleTouchesEnd(int count, const std::intptr_t* ids, const float* xs, const float* ys);
    void handleTouchesCancel(int count, const std::intptr_t* ids, const float* xs, const float* ys);

    /// A wheel or touchpad at that pixel, see `EventScroll`.
    void handleScroll(EventScroll::Kind kind, float x, float y, const Vec2& way);

protected:
    GLView();

private:
    void updateDesignResolutionSize();
    void finishTouches(EventTouch::Phase phase, int count, const std::intptr_t* ids, const float* xs, const float* ys);
    /// Sends the event unless it is empty.
    static void dispatch(EventTouch& event, EventTouch::Phase phase);
    /// Moves a touch to a point of the frame.
    void track(int slot, float x, float y);

    Size m_frameSize;
    Size m_designResolutionSize;
    ResolutionPolicy m_resolutionPolicy = ResolutionPolicy::UNSPECIFIED;
    Rect m_viewportRect;
    float m_scaleX = 1;
    float m_scaleY = 1;

    std::array<RefPtr<Touch>, MAX_TOUCHES> m_touches; // by slot
    std::map<std::intptr_t, int> m_touchSlots;        // by the platform's id
};

} // namespace engine
