#include "engine/platform/gtk/WebKitModule.h"
#include "engine/ui/WebView.h"
#include "tests/engine/platform/gtk/WindowTest.h"

using namespace engine;

namespace {

/// GDK and WebKit share EGL, as they always do under Wayland.
class WebWindowGtkTest : public WindowTest, protected WebWindow::Listener {
protected:
    WebWindowGtkTest() : WindowTest((::setenv("GDK_DEBUG", "gl-egl", 1), 1)) {}

    bool shouldOpen(const std::string&) override { return true; }
    void windowClosed() override {}
};

TEST_F(WebWindowGtkTest, ComesAndGoesInTheMiddleOfAFrame) {
    std::unique_ptr<WebWindow> webWindow;
    EXPECT_TRUE(
        keepsContext([&] { webWindow = WebKitModule::getInstance().openWindow(*this, window(), "about:blank"); }));
    ASSERT_TRUE(webWindow && waitForPicture());
    EXPECT_TRUE(keepsContext([&] { webWindow.reset(); }));
}

TEST_F(WebWindowGtkTest, FirstPageMayAlsoLieOnThePicture) {
    EXPECT_TRUE(keepsContext([] { experimental::ui::WebView::create()->loadUrl("about:blank"); }));
}

TEST_F(WebWindowGtkTest, MayOutliveTheWindowThatItBelongsTo) {
    std::unique_ptr<WebWindow> webWindow = WebKitModule::getInstance().openWindow(*this, window(), "about:blank");
    ASSERT_TRUE(webWindow);
    endEngine();
    const GLogLevelFlags fatal = g_log_set_always_fatal(G_LOG_LEVEL_CRITICAL);
    webWindow.reset();
    g_log_set_always_fatal(fatal);
}

} // namespace
