#pragma once

#include "app/account/SignInPage.h"

namespace engine {
class Scene;
}

/// Asks whether the program is a viewer, a camera or a hub. Main thread only.
///
/// As the first screen it leads to the login screen. For a user who is signed in it changes the mode at the server, and
/// offers to sign off.
class ChangeMode : public SignInPage {
public:
    /// The first screen.
    static engine::Scene* createScene();
    /// For a user who is signed in; the caller shows it in a scene of its own.
    static ChangeMode* create(const engine::Size& size);

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void stopWaiting() override;

private:
    enum class Use { FIRST_SCREEN, SIGNED_IN };

    using SignInPage::init;
    bool init(const engine::Size& size, Use use);
    void addLogoutButton();
    void addModes();
    void selectMode(int mode);
    void onModeChanged(const std::string& body);

    Use m_use = Use::FIRST_SCREEN;
    std::string m_request; // the latest for another mode
};
