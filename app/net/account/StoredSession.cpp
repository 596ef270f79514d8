#include "app/net/account/StoredSession.h"

#include "engine/platform/UserDefault.h"

std::optional<StoredSession> loadStoredSession() {
    auto* settings = engine::UserDefault::getInstance();
    StoredSession session{settings->getInt("Mode"), settings->getInt("UserId"), settings->getString("Token")};
    if (session.mode == 0 || session.userId == 0 || session.token.empty())
        return std::nullopt;
    return session;
}
