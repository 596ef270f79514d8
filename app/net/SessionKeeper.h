#pragma once

#include "app/net/ConnectionValues.h"
#include "app/net/EventCustonListenerManager.h"

#include <string>

namespace Json {
class Value;
}

class ServerChangeMgr;

/// Keeps this client signed in with its stored session, whatever happens to the network, the service or the machine's
/// time, and whatever page is open: nobody may be there to help. Main thread only.
///
/// It signs in as soon as the selected server can take that, and again when the connection was lost or the service has
/// signed the client out. After a refusal, or without an answer, it tries again for ever, after growing pauses: by
/// turns at the gateway, which knows where the account is now, and at the account's last server, should the gateway be
/// away. Only a viewer gives up, after a few refusals, and tells its user. It rests while there is no session, and
/// while the user signs in by hand.
class SessionKeeper final : public ovq::EventCustomDelegate {
public:
    explicit SessionKeeper(ServerChangeMgr& servers) : m_servers(servers) {}

    /// Starts to work, or ends a pause.
    void signIn();
    /// Leaves the next sign-in to the user.
    void rest() { setState(State::RESTING); }

    /// Ten times a second.
    void tick(float seconds);
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    enum class State {
        RESTING,
        WAITING_FOR_SERVER, // until the pause is over, and the selected server ready
        FINDING_SERVER,     // the gateway was asked for the account's server
        SIGNING_IN,         // that server was asked
        SIGNED_IN,
    };

    void setState(State state);

    void waitForServer();
    void ask();
    void tryLater();
    void lengthenPause();
    void takeOtherWay();
    void goTo(const Json::Value& server);

    void onServerFound(const Json::Value& reply);
    void onSignInAnswered(const std::string& body);
    void onRefused(const Json::Value& reply);
    void onNotice(int code);
    void signOut(const std::string& reason);

    ServerChangeMgr& m_servers;
    State m_state = State::RESTING;
    ServerAddress m_namedServer; // by the service, as the account's; may be the gateway itself
    int m_refusals = 0;          // in a row, with no unanswered try between them

    // Seconds
    float m_stateTime = 0;
    float m_pause = 0;     // before the next request
    float m_nextPause = 0; // after the next failure
};
