#include "engine/platform/headless/HeadlessContext.h"

#include "engine/core/Log.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>

namespace engine {

std::unique_ptr<HeadlessContext> HeadlessContext::create() {
    EGLDisplay display = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    if (!display || !eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API)) {
        log("No headless display: EGL error 0x%04X", eglGetError());
        return nullptr;
    }

    // The surfaceless platform may have configurations for pbuffers only.
    const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint configurations = 0;
    eglChooseConfig(display, wanted, &config, 1, &configurations);
    const EGLint attributes[] = {EGL_CONTEXT_CLIENT_VERSION, 3, EGL_NONE};
    EGLContext context =
        configurations ? eglCreateContext(display, config, EGL_NO_CONTEXT, attributes) : EGL_NO_CONTEXT;
    if (!context) {
        log("No headless OpenGL ES context: EGL error 0x%04X", eglGetError());
        return nullptr;
    }

    std::unique_ptr<HeadlessContext> result(new HeadlessContext(display, context));
    return result->makeCurrent() ? std::move(result) : nullptr;
}

HeadlessContext::~HeadlessContext() {
    if (eglGetCurrentContext() == m_context)
        eglMakeCurrent(m_display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(m_display, m_context);
    // The display stays: it is the process's, and other contexts may use it.
}

bool HeadlessContext::makeCurrent() const {
    if (eglMakeCurrent(m_display, EGL_NO_SURFACE, EGL_NO_SURFACE, m_context))
        return true;
    log("The headless context can't be made current: EGL error 0x%04X", eglGetError());
    return false;
}

} // namespace engine
