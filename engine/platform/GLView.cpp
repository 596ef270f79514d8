#include "engine/platform/GLView.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/Touch.h"
#include "engine/renderer/Camera.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace engine {

GLView::GLView() = default;
GLView::~GLView() = default;

void GLView::setFrameSize(float width, float height) {
    m_frameSize = m_designResolutionSize = Size(width, height);
}

void GLView::changeResolution(const Size& frameSize) {
    const float factorX = frameSize.width / m_frameSize.width;
    const float factorY = frameSize.height / m_frameSize.height;
    m_frameSize = frameSize;
    m_scaleX *= factorX;
    m_scaleY *= factorY;
    m_viewportRect = Rect(m_viewportRect.origin.x * factorX, m_viewportRect.origin.y * factorY,
                          m_viewportRect.size.width * factorX, m_viewportRect.size.height * factorY);
    setViewportInPoints(0, 0, m_designResolutionSize.width, m_designResolutionSize.height);
}

void GLView::setDesignResolutionSize(float width, float height, ResolutionPolicy policy) {
    if (width == 0 || height == 0)
        return;
    m_designResolutionSize = Size(width, height);
    m_resolutionPolicy = policy;
    updateDesignResolutionSize();
}

void GLView::updateDesignResolutionSize() {
    const Size& frame = m_frameSize;
    Size& design = m_designResolutionSize;
    if (!(frame.width > 0 && frame.height > 0 && design.width > 0 && design.height > 0))
        return;

    m_scaleX = frame.width / design.width;
    m_scaleY = frame.height / design.height;
    switch (m_resolutionPolicy) {
    case ResolutionPolicy::NO_BORDER:
        m_scaleX = m_scaleY = std::max(m_scaleX, m_scaleY);
        break;
    case ResolutionPolicy::SHOW_ALL:
        m_scaleX = m_scaleY = std::min(m_scaleX, m_scaleY);
        break;
    case ResolutionPolicy::FIXED_HEIGHT:
        m_scaleX = m_scaleY;
        design.width = std::ceil(frame.width / m_scaleX);
        break;
    case ResolutionPolicy::FIXED_WIDTH:
        m_scaleY = m_scaleX;
        design.height = std::ceil(frame.height / m_scaleY);
        break;
    case ResolutionPolicy::EXACT_FIT:
    case ResolutionPolicy::UNSPECIFIED:
        break;
    }

    const float width = design.width * m_scaleX;
    const float height = design.height * m_scaleY;
    m_viewportRect = Rect((frame.width - width) / 2, (frame.height - height) / 2, width, height);
    Director::getInstance()->setWinSize(design);
}

Size GLView::getVisibleSize() const {
    if (m_resolutionPolicy != ResolutionPolicy::NO_BORDER)
        return m_designResolutionSize;
    return {m_frameSize.width / m_scaleX, m_frameSize.height / m_scaleY};
}

Vec2 GLView::getVisibleOrigin() const {
    const Size visible = getVisibleSize();
    return {(m_designResolutionSize.width - visible.width) / 2, (m_designResolutionSize.height - visible.height) / 2};
}

Rect GLView::getVisibleRect() const {
    return {getVisibleOrigin(), getVisibleSize()};
}

void GLView::setViewportInPoints(float x, float y, float width, float height) {
    Camera::defaultViewport = {x * m_scaleX + m_viewportRect.origin.x, y * m_scaleY + m_viewportRect.origin.y,
                               width * m_scaleX, height * m_scaleY};
}

void GLView::setScissorInPoints(float x, float y, float width, float height) {
    glScissor(static_cast<GLint>(x * m_scaleX + m_viewportRect.origin.x),
              static_cast<GLint>(y * m_scaleY + m_viewportRect.origin.y), static_cast<GLsizei>(width * m_scaleX),
              static_cast<GLsizei>(height * m_scaleY));
}

Rect GLView::getScissorRect() const {
    GLfloat box[4]; // left, bottom, width, height
    glGetFloatv(GL_SCISSOR_BOX, box);
    return {(box[0] - m_viewportRect.origin.x) / m_scaleX, (box[1] - m_viewportRect.origin.y) / m_scaleY,
            box[2] / m_scaleX, box[3] / m_scaleY};
}

bool GLView::isScissorEnabled() const {
    return glIsEnabled(GL_SCISSOR_TEST);
}

void GLView::track(int slot, float x, float y) {
    // The viewport lies in the middle of the frame: its distance from the top is the one from the bottom.
    m_touches[slot]->updatePoint(slot, (x - m_viewportRect.origin.x) / m_scaleX,
                                 (y - m_viewportRect.origin.y) / m_scaleY);
}

void GLView::handleTouchesBegin(int count, const std::intptr_t* ids, const float* xs, const float* ys) {
    EventTouch event;
    for (int i = 0; i < count; ++i) {
        const auto freeSlot = std::find(m_touches.begin(), m_touches.end(), nullptr);
        if (freeSlot == m_touches.end() || m_touchSlots.count(ids[i]))
            continue;
        const int slot = static_cast<int>(freeSlot - m_touches.begin());
        *freeSlot = makeRef<Touch>(ids[i] == Touch::MOUSE_ID);
        m_touchSlots.emplace(ids[i], slot);
        track(slot, xs[i], ys[i]);
        event.addTouch(*freeSlot);
    }
    dispatch(event, EventTouch::Phase::BEGAN);
}

void GLView::handleTouchesMove(int count, const std::intptr_t* ids, const float* xs, const float* ys) {
    EventTouch event;
    for (int i = 0; i < count; ++i) {
        if (const auto known = m_touchSlots.find(ids[i]); known != m_touchSlots.end()) {
            track(known->second, xs[i], ys[i]);
            event.addTouch(m_touches[known->second]);
        }
    }
    dispatch(event, EventTouch::Phase::MOVED);
}

void GLView::handleTouchesEnd(int count, const std::intptr_t* ids, const float* xs, const float* ys) {
    finishTouches(EventTouch::Phase::ENDED, count, ids, xs, ys);
}

void GLView::handleTouchesCancel(int count, const std::intptr_t* ids, const float* xs, const float* ys) {
    finishTouches(EventTouch::Phase::CANCELLED, count, ids, xs, ys);
}

void GLView::finishTouches(EventTouch::Phase phase, int count, const std::intptr_t* ids, const float* xs,
                           const float* ys) {
    EventTouch event;
    std::vector<RefPtr<Touch>> finished; // until the listeners have run
    for (int i = 0; i < count; ++i) {
        const auto known = m_touchSlots.find(ids[i]);
        if (known == m_touchSlots.end())
            continue;
        const int slot = known->second;
        track(slot, xs[i], ys[i]);
        event.addTouch(m_touches[slot]);
        finished.push_back(std::exchange(m_touches[slot], nullptr));
        m_touchSlots.erase(known);
    }
    dispatch(event, phase);
}

void GLView::handleScroll(EventScroll::Kind kind, float x, float y, const Vec2& way) {
    Director* director = Director::getInstance();
    const Vec2 point((x - m_viewportRect.origin.x) / m_scaleX, (y - m_viewportRect.origin.y) / m_scaleY);
    EventScroll event(kind, director->convertToGL(point), way);
    director->getEventDispatcher()->dispatchEvent(&event);
}

void GLView::dispatch(EventTouch& event, EventTouch::Phase phase) {
    if (!event.getTouches().empty()) {
        event.setPhase(phase);
        Director::getInstance()->getEventDispatcher()->dispatchEvent(&event);
    }
}

} // namespace engine
