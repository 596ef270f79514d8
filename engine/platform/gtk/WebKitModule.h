#pragma once

#include "engine/platform/NativeWebView.h"
#include "engine/platform/gtk/WebWindow.h"

#include <gtk/gtk.h>

#include <memory>

namespace engine {

/// All that uses WebKit. Loading it would take longer than the rest of the program's start, so it lies in a library of
/// its own beside the program. Without that library every page fails to load. Main thread only.
class WebKitModule {
public:
    /// Loads the library the first time.
    static WebKitModule& getInstance();

    virtual ~WebKitModule() = default;

    /// A view that lies in the container.
    virtual std::unique_ptr<NativeWebView> createView(NativeWebView::Listener& listener, GtkFixed* container);
    /// Null when pages can't be shown.
    virtual std::unique_ptr<WebWindow> openWindow(WebWindow::Listener& listener, GtkWindow* parent,
                                                  const std::string& url);
};

} // namespace engine
