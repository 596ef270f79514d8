#pragma once

#include <gdk/gdk.h>

namespace engine {

/// Brings back, at its end, the GL context that was current at its beginning. Whatever the engine calls that makes or
/// ends windows needs one: GTK draws each of them, menus too, with a context of its own, and leaves that current, while
/// the engine goes on with its frame. WebKit's first page lets go of the current context, and GDK hears nothing of it.
class GLContextKeeper {
public:
    GLContextKeeper();
    ~GLContextKeeper();
    GLContextKeeper(const GLContextKeeper&) = delete;
    GLContextKeeper& operator=(const GLContextKeeper&) = delete;

private:
    GdkGLContext* m_context; // null when there was none
};

} // namespace engine
