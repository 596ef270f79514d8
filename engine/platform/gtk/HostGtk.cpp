#include "engine/platform/gtk/HostGtk.h"

#include <gtk/gtk.h>

#include <utility>

namespace engine {

HostGtk::HostGtk() : m_sleepWatcher(machineWillSleep, machineHasWoken) {
    setWaker([] { g_main_context_wakeup(nullptr); });
}

bool HostGtk::openURL(const std::string& url) {
    return g_uri_is_valid(url.c_str(), G_URI_FLAGS_NONE, nullptr) &&
           g_app_info_launch_default_for_uri(url.c_str(), nullptr, nullptr);
}

int HostGtk::getScreenScale() const {
    GListModel* monitors = gdk_display_get_monitors(gdk_display_get_default());
    auto* monitor = static_cast<GdkMonitor*>(g_list_model_get_item(monitors, 0));
    if (!monitor)
        return 1;
    const int scale = gdk_monitor_get_scale_factor(monitor);
    g_object_unref(monitor);
    return scale;
}

void HostGtk::setKeepScreenOn(bool keepOn) {
    GApplication* application = g_application_get_default();
    if (!application || keepOn == (m_screenInhibition != 0))
        return;
    if (keepOn) {
        GtkApplication* gtkApplication = GTK_APPLICATION(application);
        m_screenInhibition = gtk_application_inhibit(gtkApplication, gtk_application_get_active_window(gtkApplication),
                                                     GTK_APPLICATION_INHIBIT_IDLE, "Cameras are on the screen");
    } else {
        gtk_application_uninhibit(GTK_APPLICATION(application), std::exchange(m_screenInhibition, 0));
    }
}

} // namespace engine
