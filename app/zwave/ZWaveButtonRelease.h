#pragma once

#include "app/net/EventCustonListenerManager.h"

#include <string>
#include <vector>

/// Tells hubs that a button was let go, again and again until they have answered: what it switched on must go off, also
/// when the connection breaks or the button's page has gone. Main thread only.
class ZWaveButtonRelease final : public ovq::EventCustomDelegate {
public:
    static ZWaveButtonRelease* getInstance();

    /// `body` is that of a `ZWAVE_SET_VALUE`.
    void send(unsigned addrId, const std::string& body);

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    struct Release {
        unsigned addrId = 0;
        int accountId = 0;
        std::string body;
        std::vector<int> sequences; // of the tries on this connection
        float age = 0;              // seconds
        float untilNextTry = 0;
    };

    ZWaveButtonRelease();
    void update(float seconds);
    static void tryToSend(Release& release);

    std::vector<Release> m_releases; // without an answer yet
};
