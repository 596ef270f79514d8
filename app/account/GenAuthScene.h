#pragma once

#include "app/account/AuthorisationPage.h"

#include <string>

namespace engine {
class Scene;
}

/// Makes the key of an account, and the security code with which its first user opens that on other phones. Main thread
/// only.
class GenAuthScene : public AuthorisationPage {
public:
    static engine::Scene* createScene(int userId, const std::string& signInReply);

private:
    using AuthorisationPage::init;
    bool init(int userId, const std::string& signInReply);
    void addWidgets();
    void finish();
    void onMadeKey(const std::string& encryptedKey);
    void sendKey();
    void onReply(FrameCommand command, const Json::Value& reply) override;

    std::string m_key;
    std::string m_code;
    bool m_isKeySent = false; // and accepted
};
