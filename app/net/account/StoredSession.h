#pragma once

#include <optional>
#include <string>

/// What the settings keep of the last sign-in, to sign in again without a question.
struct StoredSession {
    int mode = 0;
    int userId = 0;
    std::string token;
};

/// Nothing after a sign-off, and before the first sign-in. Main thread only.
std::optional<StoredSession> loadStoredSession();
