#include "engine/platform/GLViewImpl.h"

#include "engine/platform/DirectorCaller.h"
#include "engine/platform/SurfaceView.h"

#include <utility>

namespace engine {

GLViewImpl* GLViewImpl::createWithView(std::unique_ptr<SurfaceView> surfaceView) {
    return makeRef<GLViewImpl>(std::move(surfaceView)).autorelease();
}

GLViewImpl::GLViewImpl(std::unique_ptr<SurfaceView> surfaceView) : m_surfaceView(std::move(surfaceView)) {
    setFrameSize(static_cast<float>(m_surfaceView->getWidth()), static_cast<float>(m_surfaceView->getHeight()));
}

GLViewImpl::~GLViewImpl() = default;

void GLViewImpl::end() {
    DirectorCaller::destroy();
    m_surfaceView.reset();
}

void GLViewImpl::swapBuffers() {
    m_surfaceView->swapBuffers();
}

void GLViewImpl::setKeyboardVisible(bool visible) {
    m_surfaceView->setKeyboardVisible(visible);
}

bool GLViewImpl::isShown() const {
    return m_surfaceView->isShown();
}

void GLViewImpl::pollPlatformEvents() {
    m_surfaceView->followWindow();
}

float GLViewImpl::getContentScaleFactor() const {
    return m_surfaceView->getContentScaleFactor();
}

} // namespace engine
