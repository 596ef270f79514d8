#include "app/shell/platform/AppController.h"

#include "app/foundation/ReturnUrl.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/shell/platform/CMUUIDManager.h"
#include "app/shell/platform/CallScreenGtk.h"
#include "app/shell/platform/CrashRestart.h"
#include "app/shell/platform/DoorbellCall.h"
#include "app/shell/platform/NativeProxyGtk.h"
#include "app/shell/platform/PhotoAlbum.h"
#include "app/shell/platform/RemoteNotification.h"
#include "engine/core/Director.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/platform/GLViewImpl.h"
#include "engine/platform/gtk/HostGtk.h"
#include "engine/platform/gtk/SurfaceViewGtk.h"
#include "engine/renderer/Renderer.h"

#include <gdk/wayland/gdkwayland.h>
#include <glib-unix.h>
#include <gtk/gtk.h>

#include <cstdio>
#include <filesystem>
#include <iterator>
#include <utility>

using namespace engine;

namespace {

constexpr char APPLICATION_ID[] = "brindlemar.App";
constexpr Size WINDOW_SIZE = {375, 667}; // points
constexpr int LEAST_WINDOW_WIDTH = 300;  // any height: a phone on its side has little, and a keyboard on it leaves less
constexpr unsigned FRAMES_TO_WAIT = 600;

AppController* toController(gpointer data) {
    return static_cast<AppController*>(data);
}

std::string toText(GVariant* text) {
    return g_variant_get_string(text, nullptr);
}

/// As dark as the program's own screens, whose upper edge the title bar continues.
void useDarkTheme() {
    g_object_set(gtk_settings_get_default(), "gtk-application-prefer-dark-theme", true, nullptr);
    GtkCssProvider* style = gtk_css_provider_new();
    gtk_css_provider_load_from_data(style, ".titlebar { background: #1a222d; border: none; box-shadow: none; }", -1);
    gtk_style_context_add_provider_for_display(gdk_display_get_default(), GTK_STYLE_PROVIDER(style),
                                               GTK_STYLE_PROVIDER_PRIORITY_APPLICATION);
    g_object_unref(style);
}

/// Under Wayland a window comes to the front only with a token from whoever asks for it, or when it appears anew. GNOME
/// 43 hands on none with a click on a notification, only a time that X11 could use. On other desktops GTK's windows
/// lose their title bar when they appear anew, and no longer keep the screen on.
bool mustAppearAnew(GtkWindow* window) {
    GdkDisplay* display = gtk_widget_get_display(GTK_WIDGET(window));
    if (!GDK_IS_WAYLAND_DISPLAY(display) || gtk_window_is_active(window))
        return false;
    if (g_list_model_get_n_items(gtk_window_get_toplevels()) > 1)
        return false; // a provider's page, which belongs to this window, would not come back with it
    const char* token = gdk_wayland_display_get_startup_notification_id(display);
    return token && g_str_has_prefix(token, "_TIME");
}

gboolean endEngine() {
    if (Director* director = Director::getInstanceIfExists())
        director->end(); // which closes the window
    return G_SOURCE_CONTINUE;
}

} // namespace

AppController::AppController()
    : m_gtkApplication(gtk_application_new(APPLICATION_ID, G_APPLICATION_HANDLES_OPEN), g_object_unref) {
    g_set_application_name("Brindlemar");
    GApplication* application = G_APPLICATION(m_gtkApplication.get());
    g_application_add_main_option(application, "frames", 0, G_OPTION_FLAG_NONE, G_OPTION_ARG_INT,
                                  "End after the window has shown so many frames", "N");
    g_signal_connect(application, "handle-local-options",
                     G_CALLBACK(+[](GApplication*, GVariantDict* options, gpointer self) {
                         int frames = 0;
                         const bool isSet = g_variant_dict_lookup(options, "frames", "i", &frames);
                         return isSet ? toController(self)->takeFrameCount(frames) : -1;
                     }),
                     this);
    g_signal_connect_swapped(application, "activate", G_CALLBACK(+[](gpointer self) { toController(self)->open(); }),
                             this);
    g_signal_connect(application, "open",
                     G_CALLBACK(+[](GApplication*, GFile** files, int count, const char*, gpointer self) {
                         toController(self)->open();
                         for (int i = 0; i < count; ++i) {
                             char* url = g_file_get_uri(files[i]);
                             takeReturnUrl(url);
                             g_free(url);
                         }
                     }),
                     this);
    g_signal_connect(application, "shutdown", // the last chance to take a notification back
                     G_CALLBACK(+[](GApplication*, gpointer) {
                         DoorbellCall::getInstance()->setScreen(nullptr);
                         hideAlarmNotification();
                     }),
                     nullptr);
    addActions();
}

AppController::~AppController() {
    NativeProxy::setInstance(nullptr);
}

int AppController::run(int argc, char** argv) {
    for (const int signal : {SIGINT, SIGTERM})
        g_unix_signal_add(
            signal,
            [](gpointer self) -> gboolean {
                if (!Director::getInstanceIfExists())
                    toController(self)->post(endEngine); // while the window opens
                return endEngine();
            },
            this);
    const int status = g_application_run(G_APPLICATION(m_gtkApplication.get()), argc, argv);
    return status != 0 ? status : m_exitStatus;
}

int AppController::takeFrameCount(int frames) {
    if (frames <= 0) {
        std::fprintf(stderr, "--frames takes a number above 0.\n");
        return 2;
    }
    m_frames = frames;
    m_exitStatus = 1; // until they were shown
    g_application_set_flags(G_APPLICATION(m_gtkApplication.get()), G_APPLICATION_NON_UNIQUE);
    return -1;
}

void AppController::addActions() {
    // What a phone's push service would bring arrives here, from the session bus.
    const GActionEntry actions[] = {
        {"show",
         [](GSimpleAction*, GVariant*, gpointer self) { toController(self)->open(); },
         nullptr,
         nullptr,
         nullptr,
         {}},
        {"remote-notification",
         [](GSimpleAction*, GVariant* payload, gpointer self) {
             toController(self)->post([text = toText(payload)] { showRemoteNotification(text); });
         },
         "s",
         nullptr,
         nullptr,
         {}},
        {"voip-push",
         [](GSimpleAction*, GVariant* payload, gpointer self) {
             toController(self)->post([text = toText(payload)] { DoorbellCall::getInstance()->receivePush(text); });
         },
         "s",
         nullptr,
         nullptr,
         {}},
        {"answer-call",
         [](GSimpleAction*, GVariant* camera, gpointer self) {
             toController(self)->open(); // the notification may have been answered from another window
             toController(self)->post([id = g_variant_get_int32(camera)] { DoorbellCall::getInstance()->answer(id); });
         },
         "i",
         nullptr,
         nullptr,
         {}},
        {"decline-call",
         [](GSimpleAction*, GVariant*, gpointer) { DoorbellCall::getInstance()->decline(); },
         nullptr,
         nullptr,
         nullptr,
         {}},
    };
    g_action_map_add_action_entries(G_ACTION_MAP(m_gtkApplication.get()), actions, std::size(actions), this);
}

void AppController::post(Event event) {
    if (!m_isOpen)
        open();
    m_events.push_back(std::move(event));
}

void AppController::open() {
    if (!std::exchange(m_isOpen, true)) {
        if (!launch())
            m_exitStatus = 1;
        return;
    }
    if (GtkWindow* window = gtk_application_get_active_window(m_gtkApplication.get())) {
        if (mustAppearAnew(window))
            gtk_widget_set_visible(GTK_WIDGET(window), false);
        gtk_window_present(window);
    }
}

bool AppController::launch() {
    m_host = std::make_unique<HostGtk>();
    m_nativeProxy = std::make_unique<NativeProxyGtk>();
    NativeProxy::setInstance(m_nativeProxy.get());
    m_callScreen = std::make_unique<CallScreenGtk>();
    DoorbellCall::getInstance()->setScreen(m_callScreen.get());

    useDarkTheme();
    auto* window = GTK_WINDOW(gtk_application_window_new(m_gtkApplication.get()));
    gtk_window_set_title(window, g_get_application_name());
    gtk_window_set_icon_name(window, APPLICATION_ID);
    gtk_widget_set_size_request(GTK_WIDGET(window), LEAST_WINDOW_WIDTH, -1);
    g_signal_connect(window, "close-request", G_CALLBACK(+[](GtkWindow*, gpointer) { return endEngine(); }), nullptr);
    auto surface = SurfaceViewGtk::create(window, WINDOW_SIZE);
    if (!surface)
        return false;
    m_surface = surface.get();

    Director* director = Director::getInstance();
    director->setOpenGLView(GLViewImpl::createWithView(std::move(surface)));
    director->getEventDispatcher()->addCustomEventListener(Director::EVENT_AFTER_DRAW,
                                                           [this](EventCustom*) { onFrame(); });
    if (CMUUIDManager::readUUID().empty())
        CMUUIDManager::saveUUID(CMUUIDManager::getVendorIdentifier());
    m_application.run();
    finishPhotoAlbum();
    // As a camera or a hub nobody may be there to start the program again.
    restartAfterCrash(std::filesystem::read_symlink("/proc/self/exe"),
                      [] { return isCameraOrHub(AccountData::getInstance()->getMode()); });
    return true;
}

void AppController::onFrame() {
    for (const Event& event : std::exchange(m_events, {}))
        event();
    if (!m_frames)
        return;
    Director* director = Director::getInstance();
    if (m_surface->getShownFrames() >= *m_frames && director->getRenderer()->getDrawnBatches() > 0)
        m_exitStatus = 0;
    if (m_exitStatus == 0 || director->getTotalFrames() > *m_frames + FRAMES_TO_WAIT)
        director->end();
}
