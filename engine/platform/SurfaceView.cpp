#include "engine/platform/SurfaceView.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/IMEDelegate.h"
#include "engine/core/IMEDispatcher.h"
#include "engine/core/Log.h"
#include "engine/platform/GLView.h"
#include "engine/platform/SurfaceRenderer.h"
#include "engine/renderer/GLStateCache.h"

#include <algorithm>
#include <utility>

namespace engine {

namespace {

GLView* currentGLView() {
    const Director* director = Director::getInstanceIfExists();
    return director ? director->getOpenGLView() : nullptr;
}

int toPixels(float points, float contentScaleFactor) {
    return static_cast<int>(static_cast<float>(static_cast<int>(points)) * contentScaleFactor);
}

} // namespace

SurfaceView::SurfaceView(const Size& size, float contentScaleFactor)
    : m_size(size),
      m_contentScaleFactor(contentScaleFactor),
      m_width(toPixels(size.width, contentScaleFactor)),
      m_height(toPixels(size.height, contentScaleFactor)),
      m_keyboardFrame(0, 2 * size.height, size.width, 0) {}

SurfaceView::~SurfaceView() = default;

bool SurfaceView::createRenderer() {
    makeContextCurrent();
    m_renderer = SurfaceRenderer::create();
    if (!m_renderer || !m_renderer->resize(getWidth(), getHeight())) {
        log("OpenGL ES 2.O is required.");
        m_renderer.reset();
    }
    return m_renderer != nullptr;
}

void SurfaceView::destroyRenderer() {
    makeContextCurrent();
    m_renderer.reset();
}

void SurfaceView::setResolution(int width, int height) {
    if (!m_renderer->resize(width, height)) {
        m_renderer->resize(m_width, m_height); // which the window scales, as best it can
        return;
    }
    m_width = width;
    m_height = height;
    m_contentScaleFactor = static_cast<float>(width) / m_size.width;
    if (GLView* view = currentGLView())
        view->changeResolution(Size(static_cast<float>(width), static_cast<float>(height)));
}

void SurfaceView::makeCurrent() {
    makeContextCurrent();
    m_renderer->bind();
    GLStateCache::forgetTextures();
}

void SurfaceView::makeCurrentIfAny() {
    const GLView* view = currentGLView();
    if (SurfaceView* surface = view ? view->getNativeView() : nullptr)
        surface->makeCurrent();
}

void SurfaceView::endTextEditingIfAny() {
    const GLView* view = currentGLView();
    if (SurfaceView* surface = view ? view->getNativeView() : nullptr)
        surface->resignTextField();
}

void SurfaceView::touchBegan(std::intptr_t id, const Vec2& point) {
    if (m_isKeyboardShown) {
        m_isTypingEndedByTouch = true;
        resignTextField();
        m_isTypingEndedByTouch = false;
    }
    m_touches[id] = point;
    forwardTouch(&GLView::handleTouchesBegin, id, point);
}

void SurfaceView::touchMoved(std::intptr_t id, const Vec2& point) {
    if (const auto touch = m_touches.find(id); touch != m_touches.end()) {
        touch->second = point;
        forwardTouch(&GLView::handleTouchesMove, id, point);
    }
}

void SurfaceView::touchEnded(std::intptr_t id, const Vec2& point) {
    if (m_touches.erase(id))
        forwardTouch(&GLView::handleTouchesEnd, id, point);
}

void SurfaceView::touchCancelled(std::intptr_t id) {
    if (const auto touch = m_touches.extract(id))
        forwardTouch(&GLView::handleTouchesCancel, id, touch.mapped());
}

void SurfaceView::cancelTouches() {
    while (!m_touches.empty())
        touchCancelled(m_touches.begin()->first);
}

void SurfaceView::forwardTouch(TouchHandler handler, std::intptr_t id, const Vec2& point) {
    if (GLView* view = currentGLView()) {
        makeCurrent();
        const float x = point.x * m_contentScaleFactor;
        const float y = point.y * m_contentScaleFactor;
        (view->*handler)(1, &id, &x, &y);
    }
}

void SurfaceView::scrolled(EventScroll::Kind kind, const Vec2& point, const Vec2& way) {
    if (GLView* view = currentGLView()) {
        makeCurrent();
        view->handleScroll(kind, point.x * m_contentScaleFactor, point.y * m_contentScaleFactor, way);
    }
}

void SurfaceView::keyPressed(EventKeyboard::KeyCode key) {
    forwardKey(key, true);
}

void SurfaceView::keyReleased(EventKeyboard::KeyCode key) {
    if (key == EventKeyboard::KeyCode::BACK && m_isKeyboardShown) {
        m_isTypingCancelled = true;
        resignTextField();
        setKeyboardVisible(false);
        m_isTypingCancelled = false;
    } else {
        forwardKey(key, false);
    }
}

void SurfaceView::forwardKey(EventKeyboard::KeyCode key, bool pressed) {
    if (const Director* director = Director::getInstanceIfExists()) {
        makeCurrent();
        EventKeyboard event(key, pressed);
        director->getEventDispatcher()->dispatchEvent(&event);
    }
}

void SurfaceView::insertText(const std::string& text) {
    m_markedText.clear();
    makeCurrent();
    IMEDispatcher::getInstance()->dispatchInsertText(text.data(), text.size());
}

void SurfaceView::deleteBackward() {
    m_markedText.clear();
    makeCurrent();
    IMEDispatcher::getInstance()->dispatchDeleteBackward();
}

void SurfaceView::unmarkText() {
    if (!m_markedText.empty())
        insertText(std::exchange(m_markedText, {}));
}

void SurfaceView::setKeyboardFrame(const Rect& frame, float duration) {
    m_keyboardFrame = frame;
    m_keyboardDuration = duration;
}

void SurfaceView::setKeyboardShown(bool shown) {
    if (shown == m_isKeyboardShown)
        return;
    makeCurrent();
    IMEDispatcher* dispatcher = IMEDispatcher::getInstance();
    IMEKeyboardNotificationInfo notice = keyboardNotice(shown);
    if (shown) {
        dispatcher->dispatchKeyboardWillShow(notice);
        dispatcher->dispatchKeyboardDidShow(notice);
    } else {
        dispatcher->dispatchKeyboardWillHide(notice);
        dispatcher->dispatchKeyboardDidHide(notice);
    }
    m_isKeyboardShown = shown;
}

void SurfaceView::doAnimationWhenAnotherEditBeClicked() {
    if (m_isKeyboardShown) {
        makeCurrent();
        IMEKeyboardNotificationInfo notice = keyboardNotice(true);
        IMEDispatcher::getInstance()->dispatchKeyboardWillShow(notice);
    }
}

IMEKeyboardNotificationInfo SurfaceView::keyboardNotice(bool shown) const {
    IMEKeyboardNotificationInfo notice;
    notice.duration = m_keyboardDuration;
    const GLView* view = currentGLView();
    if (!view)
        return notice;

    // The keyboard comes from below the surface and goes back there.
    Rect hidden = m_keyboardFrame;
    hidden.origin.y = std::max(hidden.origin.y, m_size.height);
    notice.begin = shown ? hidden : m_keyboardFrame;
    notice.end = shown ? m_keyboardFrame : hidden;

    // From points, y downward, to pixels, y upward.
    for (Rect* frame : {&notice.begin, &notice.end}) {
        frame->origin.y = m_size.height - frame->origin.y - frame->size.height;
        *frame = Rect(frame->origin * m_contentScaleFactor, frame->size * m_contentScaleFactor);
    }
    // Where the design resolution reaches below the frame, the keyboard covers that part too.
    if (const float bottom = view->getViewportRect().origin.y; bottom < 0) {
        notice.begin.origin.y += bottom;
        notice.begin.size.height -= bottom;
        notice.end.size.height -= bottom;
    }
    for (Rect* frame : {&notice.begin, &notice.end}) {
        const float scaleX = view->getScaleX();
        const float scaleY = view->getScaleY();
        *frame = Rect(frame->origin.x / scaleX, frame->origin.y / scaleY, frame->size.width / scaleX,
                      frame->size.height / scaleY);
    }
    return notice;
}

void SurfaceView::doAnimationWhenKeyboardMove(float duration, float distance) {
    if (const GLView* view = currentGLView())
        moveUp(std::max(distance, 0.0f) * view->getScaleY() / m_contentScaleFactor, duration);
}

} // namespace engine
