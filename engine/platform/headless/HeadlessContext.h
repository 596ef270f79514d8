#pragma once

#include <memory>

namespace engine {

/// An OpenGL ES context without a window or display. It has no frame buffer of its own: see `SurfaceRenderer`.
class HeadlessContext {
public:
    /// Makes the context and makes it current on this thread. Null, with a log line, when the machine has none.
    static std::unique_ptr<HeadlessContext> create();
    ~HeadlessContext();

    HeadlessContext(const HeadlessContext&) = delete;
    HeadlessContext& operator=(const HeadlessContext&) = delete;

    bool makeCurrent() const;

private:
    HeadlessContext(void* display, void* context) : m_display(display), m_context(context) {}

    void* m_display; // EGLDisplay
    void* m_context; // EGLContext
};

} // namespace engine
