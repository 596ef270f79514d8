// Shows the gallery in a window until it is closed.

#include "engine/core/Director.h"
#include "engine/platform/Application.h"
#include "engine/platform/GLViewImpl.h"
#include "engine/platform/gtk/HostGtk.h"
#include "engine/platform/gtk/SurfaceViewGtk.h"
#include "tests/gallery/scene/Gallery.h"
#include "tests/support/LaunchValues.h"
#include "tests/support/TemporaryHome.h"

#include <cstdlib>
#include <memory>

using namespace engine;

namespace {

class GalleryApplication : public Application {
public:
    bool applicationDidFinishLaunching() override {
        Director* director = Director::getInstance();
        director->getOpenGLView()->setDesignResolutionSize(640, 1138, ResolutionPolicy::EXACT_FIT);
        setLaunchValues();
        director->runWithScene(gallery::createRoom(0));
        return true;
    }
    void applicationDidEnterBackground() override {}
    void applicationWillEnterForeground() override {}

    void open(GtkApplication* application) {
        m_host = std::make_unique<HostGtk>();
        auto* window = GTK_WINDOW(gtk_application_window_new(application));
        gtk_window_set_title(window, "Gallery");
        const auto endEngine = +[](GtkWindow*, gpointer) -> gboolean {
            Director::getInstance()->end();
            return TRUE; // the end of the engine closes the window
        };
        g_signal_connect(window, "close-request", G_CALLBACK(endEngine), nullptr);
        if (auto surface = SurfaceViewGtk::create(window, {375, 667})) {
            Director::getInstance()->setOpenGLView(GLViewImpl::createWithView(std::move(surface)));
            run();
        }
    }

private:
    std::unique_ptr<HostGtk> m_host;
};

} // namespace

int main(int argc, char** argv) {
    setenv("BRINDLEMAR_RESOURCES", GALLERY_RESOURCES, 0);
    gtk_disable_setlocale(); // numbers keep their decimal point
    const TemporaryHome home(TemporaryHome::Keyring::OF_SESSION);
    GalleryApplication gallery;
    GtkApplication* application = gtk_application_new(nullptr, G_APPLICATION_NON_UNIQUE);
    const auto open = +[](GtkApplication* application, gpointer gallery) {
        static_cast<GalleryApplication*>(gallery)->open(application);
    };
    g_signal_connect(application, "activate", G_CALLBACK(open), &gallery);
    const int status = g_application_run(G_APPLICATION(application), argc, argv);
    g_object_unref(application);
    return status;
}
