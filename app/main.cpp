#include "engine/core/Director.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/LayerGradient.h"
#include "engine/core/Scene.h"
#include "engine/platform/Application.h"
#include "engine/platform/GLViewImpl.h"
#include "engine/platform/gtk/HostGtk.h"
#include "engine/platform/gtk/SurfaceViewGtk.h"
#include "engine/renderer/Renderer.h"

#include <glib-unix.h>

#include <charconv>
#include <clocale>
#include <cstdio>
#include <memory>
#include <optional>
#include <string_view>

using namespace engine;

namespace {

constexpr Size WINDOW_SIZE = {375, 667}; // points
constexpr unsigned FRAMES_TO_WAIT = 600;

class Brindlemar : public Application {
public:
    bool applicationDidFinishLaunching() override {
        Director* director = Director::getInstance();
        director->getOpenGLView()->setDesignResolutionSize(640, 1138, ResolutionPolicy::EXACT_FIT);
        auto* background = LayerGradient::create();
        background->initWithColor({38, 50, 72, 255}, {12, 16, 24, 255}, {0, -1});
        auto* scene = Scene::create();
        scene->addChild(background);
        director->runWithScene(scene);
        return true;
    }
    void applicationDidEnterBackground() override { Director::getInstance()->pause(); }
    void applicationWillEnterForeground() override { Director::getInstance()->resume(); }
};

/// From the window's opening to its end.
class Program {
public:
    /// With a number of frames, the program ends by itself once the window has shown so many.
    explicit Program(std::optional<int> frames) : m_frames(frames) {}

    void open(GtkApplication* application) {
        m_host = std::make_unique<HostGtk>();
        auto* window = GTK_WINDOW(gtk_application_window_new(application));
        gtk_window_set_title(window, "Brindlemar");
        g_signal_connect(window, "close-request", G_CALLBACK(+[](GtkWindow*, gpointer) -> gboolean {
                             return endEngine(); // which closes the window
                         }),
                         nullptr);
        auto surface = SurfaceViewGtk::create(window, WINDOW_SIZE);
        if (!surface) {
            return;
        }
        m_surface = surface.get();
        Director* director = Director::getInstance();
        director->setOpenGLView(GLViewImpl::createWithView(std::move(surface)));
        if (m_frames) {
            director->getEventDispatcher()->addCustomEventListener(Director::EVENT_AFTER_DRAW,
                                                                   [this](EventCustom*) { countFrame(); });
        }
        m_application.run();
        m_hasSucceeded = !m_frames;
    }

    bool hasSucceeded() const { return m_hasSucceeded; }

    static gboolean endEngine() {
        if (Director* director = Director::getInstanceIfExists()) {
            director->end();
        }
        return G_SOURCE_CONTINUE;
    }

private:
    void countFrame() {
        Director* director = Director::getInstance();
        m_hasSucceeded = m_surface->getShownFrames() >= *m_frames && director->getRenderer()->getDrawnBatches() > 0;
        if (m_hasSucceeded || director->getTotalFrames() > *m_frames + FRAMES_TO_WAIT) {
            director->end();
        }
    }

    std::optional<int> m_frames;
    bool m_hasSucceeded = false;
    std::unique_ptr<HostGtk> m_host;
    Brindlemar m_application;
    SurfaceViewGtk* m_surface = nullptr; // the GL view's
};

std::optional<int> parseCount(std::string_view text) {
    int count = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), count);
    return error == std::errc() && end == text.data() + text.size() && count > 0 ? std::optional(count) : std::nullopt;
}

} // namespace

int main(int argc, char** argv) {
    std::optional<int> frames;
    if (argc > 1) {
        frames = argc == 3 && std::string_view(argv[1]) == "--frames" ? parseCount(argv[2]) : std::nullopt;
        if (!frames) {
            std::fprintf(stderr, "usage: %s [--frames N]\n", argv[0]);
            return 2;
        }
    }

    // The user's language, but numbers in files and messages keep their decimal point.
    std::setlocale(LC_ALL, "");
    std::setlocale(LC_NUMERIC, "C");
    gtk_disable_setlocale();

    g_unix_signal_add(
        SIGINT, [](gpointer) { return Program::endEngine(); }, nullptr);
    g_unix_signal_add(
        SIGTERM, [](gpointer) { return Program::endEngine(); }, nullptr);

    Program program(frames);
    GtkApplication* application = gtk_application_new(nullptr, G_APPLICATION_NON_UNIQUE);
    g_signal_connect(application, "activate", G_CALLBACK(+[](GtkApplication* application, gpointer program) {
                         static_cast<Program*>(program)->open(application);
                     }),
                     &program);
    const int status = g_application_run(G_APPLICATION(application), 1, argv); // until the window is gone
    g_object_unref(application);
    return program.hasSucceeded() ? status : 1;
}
