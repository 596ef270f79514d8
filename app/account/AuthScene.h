#pragma once

#include "app/account/AuthorisationPage.h"

#include <string>

namespace engine {
class Scene;
}

namespace engine::ui {
class EditBox;
}

/// Asks for the security code with which a user opens the account's key on a new phone. Main thread only.
class AuthScene : public AuthorisationPage {
public:
    /// `signInReply` names the main screen that follows.
    static engine::Scene* create(int userId, const std::string& role, const std::string& signInReply);

private:
    using AuthorisationPage::init;
    bool init(int userId, const std::string& role, const std::string& signInReply);
    void addWidgets(bool isAdministrator);
    void submit();
    void onReply(FrameCommand command, const Json::Value& reply) override;
    void onUserKey(const std::string& encryptedKey);

    engine::ui::EditBox* m_codeBox = nullptr; // a child
};
