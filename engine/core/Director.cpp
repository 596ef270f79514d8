#include "engine/core/Director.h"

#include "engine/core/AsyncTaskPool.h"
#include "engine/core/AutoreleasePool.h"
#include "engine/core/Configuration.h"
#include "engine/core/Console.h"
#include "engine/core/DisplayLinkDirector.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/PoolManager.h"
#include "engine/core/Scene.h"
#include "engine/core/Scheduler.h"
#include "engine/core/StatisticsDisplay.h"
#include "engine/core/Vec4.h"
#include "engine/core/actions/ActionManager.h"
#include "engine/network/HttpClient.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/GLView.h"
#include "engine/platform/Image.h"
#include "engine/platform/UserDefault.h"
#include "engine/renderer/AnimationCache.h"
#include "engine/renderer/FontFNT.h"
#include "engine/renderer/FontFreeType.h"
#include "engine/renderer/FrameBuffer.h"
#include "engine/renderer/FrameDigest.h"
#include "engine/renderer/GLProgramCache.h"
#include "engine/renderer/GLProgramStateCache.h"
#include "engine/renderer/GLStateCache.h"
#include "engine/renderer/Renderer.h"
#include "engine/renderer/SpriteFrameCache.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"

#include <algorithm>
#include <utility>

namespace engine {

namespace {

constexpr float PAUSED_ANIMATION_INTERVAL = 0.25f; // seconds
constexpr float LONGEST_STEP = 5;                  // seconds
// At rest, what is done in each frame is done that often: it may look at the time, or wait for somebody.
constexpr float REST_INTERVAL = 0.1f;
// Slow movements, such as a film, don't change every frame.
constexpr std::chrono::milliseconds STILL_TIME(100);

Director* s_sharedDirector = nullptr;

RefPtr<EventCustom> makeEvent(const char* name, Director* director) {
    auto event = makeRef<EventCustom>(name);
    event->setUserData(director);
    return event;
}

} // namespace

Director* Director::getInstance() {
    if (!s_sharedDirector) {
        // Stored before it is initialised: its services look it up.
        s_sharedDirector = new DisplayLinkDirector;
        s_sharedDirector->init();
    }
    return s_sharedDirector;
}

Director* Director::getInstanceIfExists() {
    return s_sharedDirector;
}

Director::Director() = default;

Director::~Director() {
    // What dies with the director must not find it half destroyed.
    s_sharedDirector = nullptr;
    Configuration::destroyInstance();
}

bool Director::init() {
    setDefaultValues();
    m_lastUpdate = Clock::getInstance().steadyNow();

    m_console = std::make_unique<Console>();
    m_scheduler = makeRef<Scheduler>();
    m_actionManager = makeRef<ActionManager>();
    m_scheduler->scheduleUpdate(m_actionManager.get(), Scheduler::PRIORITY_SYSTEM, false);
    m_eventDispatcher = makeRef<EventDispatcher>();
    m_eventDispatcher->setEnabled(true);

    m_eventAfterDraw = makeEvent(EVENT_AFTER_DRAW, this);
    m_eventAfterVisit = makeEvent(EVENT_AFTER_VISIT, this);
    m_eventAfterUpdate = makeEvent(EVENT_AFTER_UPDATE, this);
    m_eventProjectionChanged = makeEvent(EVENT_PROJECTION_CHANGED, this);

    m_textureCache = makeRef<TextureCache>();
    resetMatrixStack();
    m_renderer = std::make_unique<Renderer>();
    m_statistics = std::make_unique<StatisticsDisplay>();
    return true;
}

void Director::setDefaultValues() {
    const Configuration& configuration = *Configuration::getInstance();

    const double framesPerSecond = configuration.getValue("engine.fps", Value(60)).asDouble();
    m_animationInterval = m_oldAnimationInterval = static_cast<float>(1.0 / framesPerSecond);

    m_displayStats = configuration.getValue("engine.display_fps", Value(false)).asBool();

    const std::string pixelFormat =
        configuration.getValue("engine.texture.pixel_format_for_png", Value("rgba8888")).asString();
    if (pixelFormat == "rgba8888")
        Texture2D::setDefaultAlphaPixelFormat(PixelFormat::RGBA8888);
    else if (pixelFormat == "rgba4444")
        Texture2D::setDefaultAlphaPixelFormat(PixelFormat::RGBA4444);
    else if (pixelFormat == "rgba5551")
        Texture2D::setDefaultAlphaPixelFormat(PixelFormat::RGB5A1);
    Image::setPvrAlphaPremultiplied(
        configuration.getValue("engine.texture.pvrv2_has_alpha_premultiplied", Value(false)).asBool());

    const std::string projection = configuration.getValue("engine.gl.projection", Value("3d")).asString();
    if (projection == "3d")
        m_projection = Projection::PERSPECTIVE_3D;
    else if (projection == "2d")
        m_projection = Projection::ORTHOGRAPHIC_2D;
    else if (projection == "custom")
        m_projection = Projection::CUSTOM;
}

void Director::runWithScene(Scene* scene) {
    m_sendCleanupToScene = false;
    m_nextScene = scene;
    startAnimation();
}

void Director::replaceScene(Scene* scene) {
    if (!m_runningScene) {
        runWithScene(scene);
        return;
    }
    if (m_nextScene == scene)
        return;
    if (const RefPtr<Scene> dropped = std::exchange(m_nextScene, nullptr)) {
        if (dropped->isRunning())
            dropped->onExit();
        dropped->cleanup();
    }
    m_sendCleanupToScene = true;
    m_nextScene = scene;
}

void Director::setNextScene() {
    if (m_runningScene) {
        m_runningScene->onExitTransitionDidStart();
        m_runningScene->onExit();
        if (m_sendCleanupToScene)
            m_runningScene->cleanup();
    }
    m_runningScene = std::exchange(m_nextScene, nullptr);
    m_runningScene->onEnter();
    m_runningScene->onEnterTransitionDidFinish();
}

void Director::pause() {
    if (m_paused)
        return;
    m_oldAnimationInterval = m_animationInterval;
    setAnimationInterval(PAUSED_ANIMATION_INTERVAL);
    m_paused = true;
}

void Director::resume() {
    if (!m_paused)
        return;
    setAnimationInterval(m_oldAnimationInterval);
    m_paused = false;
    m_deltaTime = 0;
    m_nextDeltaTimeZero = true;
}

void Director::end() {
    m_purgeRequested = true;
}

void Director::setOpenGLView(GLView* view) {
    if (m_openGLView == view)
        return;
    Configuration::getInstance()->gatherGPUInfo();
    m_openGLView = view;
    m_winSizeInPoints = view->getDesignResolutionSize();
    setGLDefaultValues();
    m_renderer->initGLView();
    m_eventDispatcher->setEnabled(true);
    m_defaultFrameBuffer = FrameBuffer::getOrCreateDefault(view);
    m_statistics->markLabelsDirty();
}

void Director::setGLDefaultValues() {
    if (m_openGLView) {
        GLStateCache::blendFunc(BlendFunc::ALPHA_PREMULTIPLIED.src, BlendFunc::ALPHA_PREMULTIPLIED.dst);
        setDepthTest(false);
    }
    setProjection(m_projection);
}

void Director::setDepthTest(bool enabled) {
    m_renderer->setDepthTest(enabled);
}

void Director::drawScene() {
    calculateDeltaTime();
    if (m_openGLView) {
        m_openGLView->pollPlatformEvents();
        GLStateCache::forgetTextures(); // the view's host may have bound its own
    }

    if (!m_paused) {
        m_scheduler->update(m_deltaTime);
        m_eventDispatcher->dispatchEvent(m_eventAfterUpdate);
    }
    const bool hidden = m_openGLView && !m_openGLView->isShown();
    if (m_nextScene)
        setNextScene();

    pushMatrix(MatrixStackType::MODEL_VIEW);
    if (m_runningScene && !hidden)
        m_runningScene->render(m_renderer.get());
    else if (m_openGLView && !hidden)
        FrameBuffer::clearAllFrameBuffers();
    if (m_runningScene)
        m_eventDispatcher->dispatchEvent(m_eventAfterVisit);
    const bool showsStatistics = m_displayStats && m_openGLView && !hidden;
    if (showsStatistics)
        m_statistics->draw(m_renderer.get(), m_deltaTime);
    m_renderer->render(); // what was queued on top of the scene
    m_eventDispatcher->dispatchEvent(m_eventAfterDraw);
    popMatrix(MatrixStackType::MODEL_VIEW);

    ++m_totalFrames;
    if (m_openGLView && !hidden)
        m_openGLView->swapBuffers();
    if (showsStatistics)
        m_statistics->measureWork(m_lastUpdate);
    if (isMoving())
        m_lastMovement = m_lastUpdate;
}

void Director::calculateDeltaTime() {
    const auto now = Clock::getInstance().steadyNow();
    if (std::exchange(m_nextDeltaTimeZero, false))
        m_deltaTime = 0;
    else
        m_deltaTime = std::min(std::chrono::duration<float>(now - m_lastUpdate).count(), LONGEST_STEP);
    m_lastUpdate = now;
}

bool Director::isMoving() const {
    if (m_nextScene || m_displayStats || m_purgeRequested || m_actionManager->isActive())
        return true;
    return m_openGLView && m_openGLView->isShown() && !FrameDigest::isUnchanged();
}

float Director::getRestTime() const {
    if (m_paused || m_lastUpdate - m_lastMovement < STILL_TIME)
        return 0;
    return m_scheduler->getTimeToNextCall(REST_INTERVAL);
}

void Director::purgeDirector() {
    const RefPtr<GLView> view = m_openGLView; // its context outlives all that was made in it
    reset();
    // What the pool still holds may need the director's services to die.
    PoolManager::getInstance()->getCurrentPool()->clear();
    release();
    if (view)
        view->end();
}

void Director::reset() {
    if (m_runningScene) {
        m_runningScene->onExit();
        m_runningScene->cleanup();
    }
    m_runningScene = nullptr;
    m_nextScene = nullptr;

    m_scheduler->unscheduleAll();
    m_eventDispatcher->removeAllListeners();
    stopAnimation();
    network::HttpClient::dropRequests();

    m_statistics = nullptr;
    AnimationCache::destroyInstance();
    SpriteFrameCache::destroyInstance();
    m_textureCache->waitForQuit(); // its thread reads files
    m_textureCache = nullptr;
    FontFNT::purgeCachedData();
    FontFreeType::shutdownFreeType();
    GLProgramCache::destroyInstance();
    GLProgramStateCache::destroyInstance();
    FileUtils::destroyInstance();
    AsyncTaskPool::destroyInstance();
    UserDefault::destroyInstance();
    GLStateCache::invalidateStateCache();
}

Size Director::getWinSizeInPixels() const {
    return m_winSizeInPoints * m_contentScaleFactor;
}

void Director::setWinSize(const Size& sizeInPoints) {
    m_winSizeInPoints = sizeInPoints;
    m_statistics->markLabelsDirty();
    setGLDefaultValues();
}

Size Director::getVisibleSize() const {
    return m_openGLView ? m_openGLView->getVisibleSize() : Size();
}

Vec2 Director::getVisibleOrigin() const {
    return m_openGLView ? m_openGLView->getVisibleOrigin() : Vec2();
}

float Director::getZEye() const {
    return m_winSizeInPoints.height / 1.1566f;
}

void Director::setProjection(Projection projection) {
    const auto [width, height] = m_winSizeInPoints;
    if (m_openGLView)
        m_openGLView->setViewportInPoints(0, 0, width, height);
    Mat4 matrix;
    switch (projection) {
    case Projection::PERSPECTIVE_3D: {
        const float zEye = getZEye();
        Mat4::createPerspective(60, width / height, 10, zEye + height / 2, &matrix);
        Mat4 lookAt;
        Mat4::createLookAt({width / 2, height / 2, zEye}, {width / 2, height / 2, 0}, {0, 1, 0}, &lookAt);
        matrix.multiply(lookAt);
        break;
    }
    case Projection::ORTHOGRAPHIC_2D:
        Mat4::createOrthographic(0, width, 0, height, -1024, 1024, &matrix);
        break;
    case Projection::CUSTOM:
        break;
    }
    if (projection != Projection::CUSTOM) {
        loadMatrix(MatrixStackType::PROJECTION, matrix);
        loadIdentityMatrix(MatrixStackType::MODEL_VIEW);
    }
    m_projection = projection;
    m_eventDispatcher->dispatchEvent(m_eventProjectionChanged);
}

Vec2 Director::convertToGL(const Vec2& viewPoint) const {
    const Mat4 transform = getMatrix(MatrixStackType::PROJECTION) * getMatrix(MatrixStackType::MODEL_VIEW);
    // Depth of the plane z = 0 in clip space.
    const float zClip = transform.m[14] / transform.m[15];

    Vec4 point(2 * viewPoint.x / m_winSizeInPoints.width - 1, 1 - 2 * viewPoint.y / m_winSizeInPoints.height, zClip, 1);
    transform.getInverse().transformVector(&point);
    return {point.x / point.w, point.y / point.w};
}

Vec2 Director::convertFromGL(const Vec2& scenePoint) const {
    Vec4 point(scenePoint.x, scenePoint.y, 0, 1);
    (getMatrix(MatrixStackType::PROJECTION) * getMatrix(MatrixStackType::MODEL_VIEW)).transformVector(&point);
    return {(point.x / point.w + 1) / 2 * m_winSizeInPoints.width,
            (1 - point.y / point.w) / 2 * m_winSizeInPoints.height};
}

void Director::loadIdentityMatrix(MatrixStackType type) {
    stackOf(type).back() = Mat4::IDENTITY;
}

void Director::loadMatrix(MatrixStackType type, const Mat4& matrix) {
    stackOf(type).back() = matrix;
}

void Director::multiplyMatrix(MatrixStackType type, const Mat4& matrix) {
    stackOf(type).back().multiply(matrix);
}

void Director::resetMatrixStack() {
    for (MatrixStack& stack : m_matrixStacks)
        stack.assign(1, Mat4::IDENTITY);
}

} // namespace engine
