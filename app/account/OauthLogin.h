#pragma once

#include "app/account/ConnectingPage.h"

#include <string>

namespace engine {
class Scene;
}

namespace Json {
class Value;
}

/// Signs in through an outside identity provider: shows the page that the service has for it, and signs in with what
/// that page hands back. Main thread only.
class OauthLogin : public ConnectingPage {
public:
    /// The path is that of the provider's page at the service.
    static engine::Scene* createScene(const std::string& path);

    using ConnectingPage::init;
    bool init(const std::string& path);
    void onEnter() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void requestSignIn() override;

private:
    void waitForAddress(float seconds);
    void openPage();
    void waitForReturn();
    void takeReturn();

    void onServerFound(const Json::Value& reply);
    void signIn(const std::string& type, const std::string& uuid);
    void onSignedIn(const std::string& reply);
    /// Tells why, and leads back to the login.
    void fail(const std::string& title, const std::string& message = {});

    std::string m_path;
    float m_waitedForAddress = 0; // seconds
    // What the page handed back
    std::string m_type;
    std::string m_uuid;
};
