#include "app/shell/platform/NativeProxyGtk.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/ReturnUrl.h"
#include "app/shell/platform/DesktopNotificationGtk.h"
#include "engine/platform/gtk/WebKitModule.h"

#include <gtk/gtk.h>

#include <utility>

using namespace engine;

namespace {
constexpr char ALARM_NOTIFICATION[] = "alarm";
}

void NativeProxyGtk::setKeptAwake(bool isKept) {
    GApplication* application = g_application_get_default();
    if (!application || isKept == (m_sleepInhibition != 0))
        return;
    if (isKept)
        m_sleepInhibition = gtk_application_inhibit(GTK_APPLICATION(application), nullptr,
                                                    GTK_APPLICATION_INHIBIT_SUSPEND, "Cameras are at work");
    else
        gtk_application_uninhibit(GTK_APPLICATION(application), std::exchange(m_sleepInhibition, 0));
}

void NativeProxyGtk::openUrlInSafariView(const std::string& url) {
    m_webWindow.reset(); // which may be the active one
    GApplication* application = g_application_get_default();
    GtkWindow* parent = application ? gtk_application_get_active_window(GTK_APPLICATION(application)) : nullptr;
    m_webWindow = WebKitModule::getInstance().openWindow(*this, parent, url);
    if (!m_webWindow)
        windowClosed();
}

void NativeProxyGtk::showAlarmNotification(const std::string& title) {
    GNotification* notification = g_notification_new(title.c_str());
    g_notification_set_priority(notification, G_NOTIFICATION_PRIORITY_URGENT);
    sendNotification(ALARM_NOTIFICATION, notification);
}

void NativeProxyGtk::hideAlarmNotification() {
    withdrawNotification(ALARM_NOTIFICATION);
}

bool NativeProxyGtk::shouldOpen(const std::string& url) {
    char* scheme = g_uri_parse_scheme(url.c_str());
    const bool isOwn = scheme && g_ascii_strcasecmp(scheme, "brindlemar") == 0;
    g_free(scheme);
    if (isOwn) {
        takeReturnUrl(url);
        m_webWindow.reset();
    }
    return !isOwn;
}

void NativeProxyGtk::windowClosed() {
    m_webWindow.reset();
    ReturnUrlQuery = "type=&uuid="; // the answer of a user who gave up
}
