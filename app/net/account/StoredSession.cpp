#include "app/net/account/StoredSession.h"

#include "app/foundation/JsonHelpers.h"
#include "engine/platform/UserDefault.h"

using engine::UserDefault;

std::optional<StoredSession> loadStoredSession() {
    auto* settings = UserDefault::getInstance();
    StoredSession session{settings->getInt("Mode"), settings->getInt("UserId"), settings->getString("Token")};
    if (session.mode == 0 || session.userId == 0 || session.token.empty())
        return std::nullopt;
    return session;
}

void saveStoredSession(const StoredSession& session) {
    auto* settings = UserDefault::getInstance();
    settings->setInt("Mode", session.mode);
    settings->setString("Token", session.token);
    settings->setInt("UserId", session.userId);
    settings->flush();
}

ServerAddress loadAccountServer() {
    const std::string host = UserDefault::getInstance()->getString("AppserverIp");
    const int port = UserDefault::getInstance()->getInt("AppserverPort");
    if (port <= 1 || host.empty())
        return {};
    return {host, static_cast<std::uint16_t>(port)};
}

void saveAccountServer(const MYJson::Value& server) {
    UserDefault::getInstance()->setString("AppserverIp", jsonText(server, "server_ip"));
    UserDefault::getInstance()->setInt("AppserverPort", static_cast<std::uint16_t>(jsonInt(server, "server_port")));
}
