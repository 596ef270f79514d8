#pragma once

#include "app/account/SignInPage.h"

#include <string>

namespace Json {
class Value;
}

/// The base of the screens that give this phone the account's key, between the sign-in and the main screen. Main thread
/// only.
class AuthorisationPage : public SignInPage {
public:
    /// Signs off.
    void onBack() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void stopWaiting() override;
    using SignInPage::init;
    /// `signInReply` names the main screen.
    bool init(int userId, const std::string& signInReply);
    int getUserId() const { return m_userId; }
    const std::string& getSignInReply() const { return m_signInReply; }

    virtual void onReply(FrameCommand command, const Json::Value& reply) = 0;

    void sendRequest(FrameCommand command, const Json::Value& body);
    /// Asks the server to keep the account's key for this phone. False when it can't be encrypted for that.
    bool registerPhone(const std::string& key);
    void openMainScreen() const;

private:
    int m_userId = 0;
    std::string m_signInReply;
    FrameCommand m_lastRequest = FrameCommand::USER_GET_INFO;
};
