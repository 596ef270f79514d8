#include "app/shell/platform/CallScreenGtk.h"

#include "app/foundation/LangText.h"
#include "app/shell/platform/DesktopNotificationGtk.h"

#include <gio/gio.h>

namespace {

constexpr char NOTIFICATION[] = "door-bell"; // a newer one takes its place

} // namespace

CallScreenGtk::~CallScreenGtk() {
    CallScreenGtk::hide();
}

void CallScreenGtk::showIncomingCall(const std::string& caller, const std::string& place, int cameraId) {
    CallScreenLinux::showIncomingCall(caller, place, cameraId);
    GNotification* notification = g_notification_new(caller.c_str());
    g_notification_set_body(notification, place.c_str());
    g_notification_set_priority(notification, G_NOTIFICATION_PRIORITY_URGENT);
    g_notification_add_button_with_target(notification, getLangText(TextId::ANSWER).c_str(), "app.answer-call", "i",
                                          cameraId);
    g_notification_add_button(notification, getLangText(TextId::DECLINE).c_str(), "app.decline-call");
    sendNotification(NOTIFICATION, notification);
}

void CallScreenGtk::hide() {
    CallScreenLinux::hide();
    withdrawNotification(NOTIFICATION);
}
