#pragma once

struct _GNotification;

// Notifications of the desktop's. Where the program isn't on the session's bus there is nobody to notify, and nothing
// happens. Main thread only.

/// In place of an earlier one with the same id. A click on it activates the default application's action "show". Takes
/// the notification over.
void sendNotification(const char* id, _GNotification* notification);
void withdrawNotification(const char* id);
