#pragma once

#include <string>

/// How the program shows a security state of the home. An empty member leaves what was shown before.
struct SecurityLook {
    std::string title;
    std::string icon; // for title bars
};

/// For a status word of `SecurityData`. Main thread only.
SecurityLook getSecurityLook(const std::string& statusWord);
