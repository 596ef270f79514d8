#pragma once

#include <optional>
#include <string>

/// The text to show for a push with {"aps": {"alert": text or {"body": text}}}. Empty when the alert has none; nothing
/// when the push isn't to be shown.
std::optional<std::string> readNotificationText(const std::string& payload);

/// Shows the push on the running scene. Main thread only.
void showRemoteNotification(const std::string& payload);
