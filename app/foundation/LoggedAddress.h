#pragma once

#include <string>

// Addresses of cameras may hold their passwords.

/// The text with no credentials and no values in its addresses, such as "rtsp://a:b@host/live?user=a&password=b". What
/// cameras call a password is too varied to tell it from the other values.
std::string hideCredentials(std::string text);

/// The same for what stands behind the host, such as "/user=a&password=b".
std::string hideValues(const std::string& path);
