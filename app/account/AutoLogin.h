#pragma once

#include "app/account/SignInPage.h"

#include <string>

namespace engine {
class Scene;
}

namespace engine::ui {
class Button;
class Text;
} // namespace engine::ui

namespace Json {
class Value;
}

/// Signs in again from the stored session. Waits for the network, then for the servers, and offers another try when
/// one of them takes too long. Main thread only.
class AutoLogin : public SignInPage {
public:
    static engine::Scene* createScene(int mode, int userId, const std::string& token);

    using SignInPage::init;
    bool init(int mode, int userId, const std::string& token);
    /// Without a whole session the choice of the mode takes its place.
    void onEnter() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    void start();
    void waitForNetwork(float seconds);
    void waitForSignIn(float seconds);
    /// Whether the current wait lasts longer than `limit` seconds now.
    bool hasExpired(float seconds, float limit);

    void showWaiting();
    void stopWaiting();
    /// Offers another try.
    void giveUp();

    Json::Value createRequest() const;
    void signInOn(const Json::Value& server);
    void onServerFound(const Json::Value& reply, bool isAccepted);
    void onSignedIn(const std::string& reply);
    void onSignInRefused(const Json::Value& reply);
    void showRefusal(const Json::Value& reply);

    int m_mode = 0;
    int m_userId = 0;
    std::string m_token; // hexadecimal
    float m_waited = 0;  // seconds

    // Children
    engine::ui::Text* m_statusText = nullptr;
    engine::ui::Button* m_retryButton = nullptr;
};
