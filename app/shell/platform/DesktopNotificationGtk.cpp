#include "app/shell/platform/DesktopNotificationGtk.h"

#include <gio/gio.h>

namespace {

/// Null when nobody can be notified.
GApplication* reachableApplication() {
    GApplication* application = g_application_get_default();
    const bool isReachable =
        application && g_application_get_is_registered(application) && g_application_get_dbus_connection(application);
    return isReachable ? application : nullptr;
}

} // namespace

void sendNotification(const char* id, _GNotification* notification) {
    g_notification_set_default_action(notification, "app.show"); // some desktops take no click without one
    if (GApplication* application = reachableApplication())
        g_application_send_notification(application, id, notification);
    g_object_unref(notification);
}

void withdrawNotification(const char* id) {
    if (GApplication* application = reachableApplication())
        g_application_withdraw_notification(application, id);
}
