#pragma once

#include "app/account/ConnectingPage.h"

#include <string>

namespace engine {
class Scene;
}

namespace Json {
class Value;
}

/// Signs in again from the stored session. Main thread only.
class AutoLogin : public ConnectingPage {
public:
    static engine::Scene* createScene(int mode, int userId, const std::string& token);

    using ConnectingPage::init;
    bool init(int mode, int userId, const std::string& token);
    /// Without a whole session the choice of the mode takes its place.
    void onEnter() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void requestSignIn() override;

private:
    Json::Value createRequest() const;
    void signInOn(const Json::Value& server);
    void onServerFound(const Json::Value& reply, bool isAccepted);
    void onSignedIn(const std::string& reply);
    void onSignInRefused(const Json::Value& reply);
    void showRefusal(const Json::Value& reply);

    int m_mode = 0;
    int m_userId = 0;
    std::string m_token; // hexadecimal
};
