#pragma once

#include "engine/core/Geometry.h"
#include "engine/core/Mat4.h"
#include "engine/core/Ref.h"
#include "engine/core/RefPtr.h"
#include "engine/platform/Clock.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

class ActionManager;
class Console;
class EventCustom;
class EventDispatcher;
class FrameBuffer;
class GLView;
class Renderer;
class Scene;
class Scheduler;
class StatisticsDisplay;
class TextureCache;

enum class MatrixStackType { MODEL_VIEW = 0, PROJECTION = 1, TEXTURE = 2 };

enum class Projection { ORTHOGRAPHIC_2D = 0, PERSPECTIVE_3D = 1, CUSTOM = 2 };

/// Runs the engine: owns its services, the running scene and the matrix stacks, and makes the frames.
///
/// Without a GL view a frame does everything but draw. Main thread only; other threads reach it through
/// `Scheduler::performOnMainThread`.
class Director : public Ref {
public:
    // Names of the custom events that it sends, with itself as user data.
    static constexpr const char* EVENT_PROJECTION_CHANGED = "director_projection_changed";
    static constexpr const char* EVENT_AFTER_UPDATE = "director_after_update";
    static constexpr const char* EVENT_AFTER_VISIT = "director_after_visit";
    static constexpr const char* EVENT_AFTER_DRAW = "director_after_draw";

    /// The shared director, made on first use.
    static Director* getInstance();
    /// The shared director, or null. For destructors and other code that may run after the engine has ended.
    static Director* getInstanceIfExists();

    ~Director() override;

    // Scenes

    /// Shows the first scene from the next frame on, and starts the animation.
    void runWithScene(Scene* scene);
    /// Shows another scene from the next frame on; the running one is cleaned up then.
    void replaceScene(Scene* scene);
    Scene* getRunningScene() const { return m_runningScene.get(); }

    // Loop

    /// One tick. Makes a frame and then releases what was autoreleased in it.
    virtual void mainLoop() = 0;
    /// Time starts anew: the next frame's step is 0.
    virtual void startAnimation() = 0;
    /// Ticks do nothing until the animation is started again.
    virtual void stopAnimation() = 0;
    virtual void setAnimationInterval(float seconds) = 0;
    float getAnimationInterval() const { return m_animationInterval; }

    /// Freezes timers, updates and actions, and slows down to four frames a second.
    void pause();
    void resume();
    bool isPaused() const { return m_paused; }

    /// Shuts the engine down at the next tick; the director is destroyed then.
    void end();

    void drawScene();
    /// Seconds between the last two frames; at most 5, so that nothing makes up for a long halt.
    float getDeltaTime() const { return m_deltaTime; }
    /// Seconds that the next frame may come late, as long as nothing happens: 0 while something moves.
    float getRestTime() const;
    std::uint32_t getTotalFrames() const { return m_totalFrames; }

    /// Whether frame rate and draw calls are shown on top of the scene.
    bool isDisplayStats() const { return m_displayStats; }
    void setDisplayStats(bool display) { m_displayStats = display; }

    // GL view

    /// Shows the engine on this view, whose context and frame buffer must be current.
    void setOpenGLView(GLView* view);
    GLView* getOpenGLView() const { return m_openGLView.get(); }
    /// Sets blending, depth test, projection and viewport to what the engine starts from.
    void setGLDefaultValues();
    void setDepthTest(bool enabled);
    /// The part of the design area that the view shows; zero without a view.
    Size getVisibleSize() const;
    Vec2 getVisibleOrigin() const;

    // Sizes and coordinates

    /// The design size, in points.
    const Size& getWinSize() const { return m_winSizeInPoints; }
    Size getWinSizeInPixels() const;
    /// Takes a new design size and sets the GL's default values for it.
    void setWinSize(const Size& sizeInPoints);
    /// Pixels in a point.
    float getContentScaleFactor() const { return m_contentScaleFactor; }

    void setProjection(Projection projection);
    Projection getProjection() const { return m_projection; }
    /// Distance of the perspective projection's eye from the plane z = 0.
    float getZEye() const;
    /// Turns a point of the view (origin top left) into one of the scene (origin bottom left).
    Vec2 convertToGL(const Vec2& viewPoint) const;
    /// The way back.
    Vec2 convertFromGL(const Vec2& scenePoint) const;

    // Matrix stacks. Each keeps one base matrix; callers pair every push with a pop.

    /// Pushes a copy of the top.
    void pushMatrix(MatrixStackType type) { pushMatrix(type, getMatrix(type)); }
    void pushMatrix(MatrixStackType type, const Mat4& matrix) { stackOf(type).push_back(matrix); }
    void popMatrix(MatrixStackType type) { stackOf(type).pop_back(); }
    void loadIdentityMatrix(MatrixStackType type);
    void loadMatrix(MatrixStackType type, const Mat4& matrix);
    /// The top becomes top x `matrix`.
    void multiplyMatrix(MatrixStackType type, const Mat4& matrix);
    const Mat4& getMatrix(MatrixStackType type) const { return m_matrixStacks[static_cast<std::size_t>(type)].back(); }
    /// Leaves one identity matrix on each stack.
    void resetMatrixStack();

    // Services

    Scheduler* getScheduler() const { return m_scheduler.get(); }
    ActionManager* getActionManager() const { return m_actionManager.get(); }
    EventDispatcher* getEventDispatcher() const { return m_eventDispatcher.get(); }
    Console* getConsole() const { return m_console.get(); }
    Renderer* getRenderer() const { return m_renderer.get(); }
    TextureCache* getTextureCache() const { return m_textureCache.get(); }

protected:
    Director();

    virtual bool init();
    /// Ends the engine, destroys the director and ends its GL view.
    void purgeDirector();

    float m_animationInterval = 0; // seconds
    bool m_purgeRequested = false;
    bool m_nextDeltaTimeZero = false;
    Clock::SteadyPoint m_lastUpdate; // start of the previous frame
    Clock::SteadyPoint m_lastMovement;

private:
    using MatrixStack = std::vector<Mat4>;

    void setDefaultValues();
    void calculateDeltaTime();
    /// Whether the next frame will show something else than the last one, as far as one can tell.
    bool isMoving() const;
    void setNextScene();
    void reset();
    MatrixStack& stackOf(MatrixStackType type) { return m_matrixStacks[static_cast<std::size_t>(type)]; }

    std::array<MatrixStack, 3> m_matrixStacks; // by MatrixStackType

    RefPtr<Scheduler> m_scheduler;
    RefPtr<ActionManager> m_actionManager;
    RefPtr<EventDispatcher> m_eventDispatcher;
    std::unique_ptr<Console> m_console;
    RefPtr<TextureCache> m_textureCache;
    std::unique_ptr<Renderer> m_renderer;
    RefPtr<GLView> m_openGLView;
    RefPtr<FrameBuffer> m_defaultFrameBuffer;
    std::unique_ptr<StatisticsDisplay> m_statistics;
    bool m_displayStats = false;

    RefPtr<EventCustom> m_eventProjectionChanged;
    RefPtr<EventCustom> m_eventAfterUpdate;
    RefPtr<EventCustom> m_eventAfterVisit;
    RefPtr<EventCustom> m_eventAfterDraw;

    RefPtr<Scene> m_runningScene;
    RefPtr<Scene> m_nextScene; // entered at the next frame
    bool m_sendCleanupToScene = false;

    float m_deltaTime = 0;            // seconds
    float m_oldAnimationInterval = 0; // brought back by resume
    bool m_paused = false;
    std::uint32_t m_totalFrames = 0;

    Projection m_projection = Projection::PERSPECTIVE_3D;
    Size m_winSizeInPoints;
    float m_contentScaleFactor = 1;
};

} // namespace engine
