#pragma once

#include "app/account/SignInPage.h"

namespace engine::ui {
class Button;
class Text;
} // namespace engine::ui

/// The base of the sign-in screens that need nothing more from the user. Waits for the network, then for the servers,
/// and offers another try when one of them takes too long. Main thread only.
class ConnectingPage : public SignInPage {
public:
    bool init() override;

protected:
    /// Waits for the selected server, then asks it.
    void connect();
    /// The same from the gateway on.
    void connectToGateway();
    /// There is a connection now: time to ask for the sign-in.
    virtual void requestSignIn() = 0;

    /// Before a box that leads to another screen.
    void endWaiting();

private:
    void waitForNetwork(float seconds);
    void waitForSignIn(float seconds);
    /// Whether the current wait lasts longer than `limit` seconds now.
    bool hasExpired(float seconds, float limit);
    /// Offers another try.
    void giveUp();

    float m_waited = 0; // seconds

    // Children
    engine::ui::Text* m_statusText = nullptr;
    engine::ui::Button* m_retryButton = nullptr;
};
