#include "engine/platform/gtk/WebKitModule.h"

#include "engine/core/Log.h"

#include <dlfcn.h>

#include <cstdlib>
#include <filesystem>

namespace engine {

namespace {

class NoWebView : public NativeWebView {
public:
    explicit NoWebView(Listener& listener) : NativeWebView(listener) {}

    void setFrame(const Rect& /*frame*/) override {}
    void setVisible(bool /*visible*/) override {}
    void setScalesPageToFit(bool /*scalesPageToFit*/) override {}
    void loadUrl(const std::string& url) override { m_listener.didFailLoading(url); }
    void stopLoading() override {}
    void reload() override {}
    bool canGoBack() const override { return false; }
    bool canGoForward() const override { return false; }
    void goBack() override {}
    void goForward() override {}
    void evaluateJS(const std::string& /*script*/) override {}

private:
    void loadContent(std::span<const std::byte> /*data*/, const std::string& /*mimeType*/,
                     const std::string& /*encoding*/, const std::string& baseUrl) override {
        m_listener.didFailLoading(baseUrl);
    }
};

/// WebKit isolates each page with this tool, and ends the whole program where that isn't allowed, as in many
/// containers.
bool canIsolatePages() {
    if (std::getenv("WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS"))
        return true; // it won't try
    const char* command = "bwrap --ro-bind / / --proc /proc --dev /dev --unshare-pid --unshare-uts --unshare-net true";
    int status = -1;
    return g_spawn_command_line_sync(command, nullptr, nullptr, &status, nullptr) && status == 0;
}

WebKitModule* load() {
    if (!canIsolatePages()) {
        log("No web pages can be shown: this machine doesn't let them be isolated");
        return nullptr;
    }
    std::error_code error;
    const auto program = std::filesystem::read_symlink("/proc/self/exe", error);
    const auto path = program.parent_path() / "brindlemar-webkit.so";
    void* library = ::dlopen(path.c_str(), RTLD_LAZY);
    void* getModule = library ? ::dlsym(library, "getWebKitModule") : nullptr;
    if (!getModule) {
        log("No web pages can be shown: %s", ::dlerror());
        return nullptr;
    }
    return reinterpret_cast<WebKitModule* (*)()>(getModule)();
}

} // namespace

WebKitModule& WebKitModule::getInstance() {
    static WebKitModule none;
    static WebKitModule* const module = load();
    return module ? *module : none;
}

std::unique_ptr<NativeWebView> WebKitModule::createView(NativeWebView::Listener& listener, GtkFixed* /*container*/) {
    return std::make_unique<NoWebView>(listener);
}

std::unique_ptr<WebWindow> WebKitModule::openWindow(WebWindow::Listener& /*listener*/, GtkWindow* /*parent*/,
                                                    const std::string& /*url*/) {
    return nullptr;
}

} // namespace engine
