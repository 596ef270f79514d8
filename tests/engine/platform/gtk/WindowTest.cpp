#include "tests/engine/platform/gtk/WindowTest.h"

#include <GLES2/gl2.h>
#include <gdk/x11/gdkx.h>

#include <chrono>
#include <cstdlib>

using namespace engine;

class WindowTest::PausingApplication : public Application {
public:
    bool applicationDidFinishLaunching() override { return true; }
    void applicationDidEnterBackground() override { Director::getInstance()->pause(); }
    void applicationWillEnterForeground() override { Director::getInstance()->resume(); }
};

WindowTest::WindowTest(int scale) {
    ::setenv("GDK_SCALE", std::to_string(scale).c_str(), 1);
    if (!gtk_init_check())
        return;
    m_host = std::make_unique<HostGtk>();
    m_application = std::make_unique<PausingApplication>();
    m_window = GTK_WINDOW(gtk_window_new());
    auto surface = SurfaceViewGtk::create(m_window, {375, 667});
    if (!surface)
        return;
    m_surface = surface.get();
    auto* view = GLViewImpl::createWithView(std::move(surface));
    Director::getInstance()->setOpenGLView(view);
    view->setDesignResolutionSize(640, 1138, ResolutionPolicy::EXACT_FIT);
    m_application->run();
}

WindowTest::~WindowTest() {
    endEngine();
}

void WindowTest::endEngine() {
    if (Director* director = Director::getInstanceIfExists()) {
        director->end();
        director->mainLoop();
    }
}

bool WindowTest::waitUntil(const std::function<bool()>& condition) {
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::seconds(20);
    while (!condition()) {
        if (Clock::now() > end)
            return false;
        if (!g_main_context_iteration(nullptr, false))
            g_usleep(1000);
    }
    return true;
}

bool WindowTest::waitForPicture() {
    // The last of these frames was drawn after all that led up to this call, and the one before it is on the screen.
    const int shown = m_surface->getShownFrames();
    const bool isShown = waitUntil([&] { return m_surface->getShownFrames() >= shown + 3; });
    m_surface->makeCurrent(); // GTK draws with a context of its own, where no node should make its shaders
    return isShown;
}

bool WindowTest::keepsContext(const std::function<void()>& action) {
    m_surface->makeCurrent();
    GdkGLContext* context = gdk_gl_context_get_current();
    action();
    return gdk_gl_context_get_current() == context && glGetString(GL_VERSION); // GDK may only believe that it is
}

std::vector<Color4B> WindowTest::readScreen(int x, int y, int width, int height) const {
    GdkSurface* surface = gtk_native_get_surface(GTK_NATIVE(m_window));
    Display* display = gdk_x11_display_get_xdisplay(gdk_surface_get_display(surface));
    // From the root window, so that whatever shines through is seen too.
    int left = 0;
    int top = 0;
    Window child = 0;
    XTranslateCoordinates(display, gdk_x11_surface_get_xid(surface), DefaultRootWindow(display), x, y, &left, &top,
                          &child);
    XImage* image = XGetImage(display, DefaultRootWindow(display), left, top, width, height, AllPlanes, ZPixmap);
    std::vector<Color4B> pixels;
    for (int row = 0; row < height; ++row) {
        for (int column = 0; column < width; ++column) {
            const unsigned long pixel = XGetPixel(image, column, row);
            pixels.emplace_back(pixel >> 16 & 255, pixel >> 8 & 255, pixel & 255, 255);
        }
    }
    XDestroyImage(image);
    return pixels;
}

std::string WindowTest::windowId() const {
    return std::to_string(gdk_x11_surface_get_xid(gtk_native_get_surface(GTK_NATIVE(m_window))));
}

void WindowTest::input(const std::string& commands) const {
    std::string command = commands;
    if (const auto move = command.find("mousemove "); move != std::string::npos)
        command.insert(move + 10, "--window " + windowId() + ' ');
    ASSERT_EQ(std::system(("xdotool " + command).c_str()), 0) << command;
}
