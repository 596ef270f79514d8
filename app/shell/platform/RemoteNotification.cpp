#include "app/shell/platform/RemoteNotification.h"

#include "app/foundation/JsonHelpers.h"
#include "app/ui/widgets/PopListView.h"

std::optional<std::string> readNotificationText(const std::string& payload) {
    const Json::Value push = stringToJson(payload);
    const Json::Value& aps = jsonMember(push, "aps");
    if (!aps.isObject())
        return std::nullopt;
    const Json::Value& alert = jsonMember(aps, "alert");
    if (alert.isString())
        return jsonText(alert);
    return jsonText(alert, "body");
}

void showRemoteNotification(const std::string& payload) {
    if (const auto text = readNotificationText(payload))
        PopListView::showNotice("Alert", *text);
}
