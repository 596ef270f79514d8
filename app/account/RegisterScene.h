#pragma once

#include "app/account/SignInPage.h"

namespace engine {
class Scene;
}

namespace engine::ui {
class Button;
class EditBox;
class Layout;
} // namespace engine::ui

namespace Json {
class Value;
}

/// Makes a new account and signs in to it. A first step takes the e-mail address and the password, a second one the
/// address again. Main thread only.
class RegisterScene : public SignInPage {
public:
    static engine::Scene* createScene();

    bool init() override;
    /// To the first step, and from there to the login screen.
    void onBack() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    enum class Step { ENTER, CONFIRM };

    void addWidgets();
    void showStep(Step step);
    void enter();
    void confirm();

    void sendRegistration();
    void findServer();
    void signIn();

    void onRegistered(const Json::Value& reply);
    void onServerFound(const Json::Value& reply);
    void onSignedIn(const Json::Value& reply, const std::string& text);

    Step m_step = Step::ENTER;
    std::string m_email; // as accepted by the first step
    std::string m_password;

    // Children
    engine::ui::EditBox* m_emailBox = nullptr;
    engine::ui::EditBox* m_passwordBox = nullptr;
    engine::ui::EditBox* m_confirmBox = nullptr;
    engine::ui::Layout* m_confirmHint = nullptr;
    engine::ui::Button* m_button = nullptr; // leads on from either step
};
