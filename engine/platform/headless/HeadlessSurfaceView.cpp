#include "engine/platform/headless/HeadlessSurfaceView.h"

#include "engine/platform/headless/HeadlessContext.h"
#include "engine/platform/headless/HeadlessTextField.h"
#include "engine/platform/headless/HeadlessWebView.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <utility>

namespace engine {

std::unique_ptr<HeadlessSurfaceView> HeadlessSurfaceView::create(const Size& size, float contentScaleFactor) {
    auto context = HeadlessContext::create();
    if (!context)
        return nullptr;
    std::unique_ptr<HeadlessSurfaceView> surface(new HeadlessSurfaceView(size, contentScaleFactor, std::move(context)));
    return surface->createRenderer() ? std::move(surface) : nullptr;
}

HeadlessSurfaceView::HeadlessSurfaceView(const Size& size, float contentScaleFactor,
                                         std::unique_ptr<HeadlessContext> context)
    : SurfaceView(size, contentScaleFactor),
      m_context(std::move(context)) {
    m_views->surface = this;
}

HeadlessSurfaceView::~HeadlessSurfaceView() {
    m_views->surface = nullptr;
    destroyRenderer();
}

void HeadlessSurfaceView::makeContextCurrent() {
    m_context->makeCurrent();
}

std::unique_ptr<NativeTextField> HeadlessSurfaceView::createTextField(NativeTextField::Listener& listener) {
    return std::make_unique<HeadlessTextField>(listener, m_views);
}

std::unique_ptr<NativeWebView> HeadlessSurfaceView::createWebView(NativeWebView::Listener& listener) {
    return std::make_unique<HeadlessWebView>(listener, m_views);
}

void HeadlessSurfaceView::resignTextField() {
    if (HeadlessTextField* field = m_views->editedField)
        field->close();
}

void HeadlessSurfaceView::moveUp(float offset, float duration) {
    m_lift = offset;
    m_liftDuration = duration;
}

std::vector<Color4B> HeadlessSurfaceView::readPicture() {
    static_assert(sizeof(Color4B) == 4);
    makeCurrent();
    const int width = getWidth();
    const int height = getHeight();
    std::vector<Color4B> picture(static_cast<std::size_t>(width) * height);
    for (int row = 0; row < height; ++row) // the GL counts them from the lowest
        glReadPixels(0, height - 1 - row, width, 1, GL_RGBA, GL_UNSIGNED_BYTE, &picture[row * std::size_t(width)]);
    return picture;
}

} // namespace engine
