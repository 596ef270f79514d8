#pragma once

#include "app/account/ConnectingPage.h"

#include <string>

namespace engine {
class Scene;
}

namespace Json {
class Value;
}

/// Shown while the program signs in with its stored session, which it does by itself (see SessionKeeper), until it has
/// a main screen. Main thread only.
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
    void onSignedIn(const std::string& reply);
    void onRefused(FrameCommand command, const Json::Value& reply);

    int m_mode = 0;
    bool m_hasSession = false;
};
