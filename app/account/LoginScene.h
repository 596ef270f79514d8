#pragma once

#include "app/account/SignInPage.h"

namespace engine {
class Scene;
}

namespace engine::ui {
class EditBox;
}

namespace Json {
class Value;
}

/// Signs in with an e-mail address and a password: asks the gateway for the account's server, then signs in there. Each
/// new one points the connection back at the gateway. Main thread only.
class LoginScene : public SignInPage {
public:
    static engine::Scene* createScene();

    bool init() override;
    /// To the choice of the mode.
    void onBack() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    void addInputBoxes();
    void addButtons();
    void submit();
    void onServerFound(const Json::Value& reply);
    void sendLogin(const std::string& email, const std::string& password);

    // Children
    engine::ui::EditBox* m_emailBox = nullptr;
    engine::ui::EditBox* m_passwordBox = nullptr;
};
