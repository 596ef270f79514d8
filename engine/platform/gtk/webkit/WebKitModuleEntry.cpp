#include "engine/platform/gtk/GLContextKeeper.h"
#include "engine/platform/gtk/WebKitModule.h"
#include "engine/platform/gtk/webkit/NativeWebViewGtk.h"
#include "engine/platform/gtk/webkit/WebWindowGtk.h"

using namespace engine;

namespace {

class LoadedWebKitModule : public WebKitModule {
public:
    std::unique_ptr<NativeWebView> createView(NativeWebView::Listener& listener, GtkFixed* container) override {
        const GLContextKeeper context;
        return std::make_unique<NativeWebViewGtk>(listener, container);
    }
    std::unique_ptr<WebWindow> openWindow(WebWindow::Listener& listener, GtkWindow* parent,
                                          const std::string& url) override {
        return std::make_unique<WebWindowGtk>(listener, parent, url);
    }
};

} // namespace

/// What the program looks up once it has loaded this library.
extern "C" WebKitModule* getWebKitModule() {
    static LoadedWebKitModule module;
    return &module;
}
