#include "app/shell/platform/CallScreenGtk.h"

#include "app/foundation/LangText.h"

#include <gio/gio.h>

namespace {

constexpr char NOTIFICATION[] = "door-bell"; // a newer one takes its place

/// Null when the program isn't on the session's bus, where there is nobody to notify.
GApplication* reachableApplication() {
    GApplication* application = g_application_get_default();
    const bool isReachable =
        application && g_application_get_is_registered(application) && g_application_get_dbus_connection(application);
    return isReachable ? application : nullptr;
}

} // namespace

CallScreenGtk::~CallScreenGtk() {
    CallScreenGtk::hide();
}

void CallScreenGtk::showIncomingCall(const std::string& caller, int cameraId) {
    CallScreenLinux::showIncomingCall(caller, cameraId);
    GApplication* application = reachableApplication();
    if (!application)
        return;
    GNotification* notification = g_notification_new(caller.c_str());
    g_notification_set_priority(notification, G_NOTIFICATION_PRIORITY_URGENT);
    g_notification_add_button_with_target(notification, getLangText(TextId::ANSWER).c_str(), "app.answer-call", "i",
                                          cameraId);
    g_notification_add_button(notification, getLangText(TextId::DECLINE).c_str(), "app.decline-call");
    g_application_send_notification(application, NOTIFICATION, notification);
    g_object_unref(notification);
}

void CallScreenGtk::hide() {
    CallScreenLinux::hide();
    if (GApplication* application = reachableApplication())
        g_application_withdraw_notification(application, NOTIFICATION);
}
