#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/net/RequestQueue.h"
#include "app/net/SessionKeeper.h"
#include "app/net/account/AccountUpdates.h"

#include <cstdint>
#include <string>

namespace Json {
class Value;
}

/// Decides which server the connection talks to, prepares the client for it, and holds requests back until the server
/// can take them. Main thread only.
///
/// A client registers with the gateway once, asks each server for its key, and is ready then. Before it has signed in
/// to an application server, only the requests for that may leave.
class ServerChangeMgr : public ovq::EventCustomDelegate {
public:
    /// The first call selects the server and creates the connection. Never destroyed.
    static ServerChangeMgr* getInstance();

    /// Queues a request. One leaves every 0.1 s, in order. What can't leave within a minute is dropped.
    void sendFrame(FrameCommand command, FrameType type, const std::string& body, FrameEncryption encryption,
                   int destination);

    /// For a request that nobody waits for any more: it doesn't leave if it is still queued.
    void withdraw(FrameCommand command) { m_queue.drop(command); }
    /// The same for one with that body, where others may wait with the same command.
    void withdraw(FrameCommand command, const std::string& body) { m_queue.drop(command, body); }
    bool isQueued(FrameCommand command) const { return m_queue.contains(command); }

    /// Both drop the queued requests, unless that server is connected already.
    void switchServer(const std::string& host, std::uint16_t port);
    void resetToGateway();

    /// Where the connection goes now. False while it is down.
    bool isOnGateway() const;
    /// Where requests go that are queued now, once there is a connection.
    bool isGatewaySelected() const;
    bool isCurrentServer(const std::string& host, std::uint16_t port) const;
    /// Whether the selected server is connected and can read encrypted requests.
    bool isReady() const;

    SessionKeeper& getSessionKeeper() { return m_sessionKeeper; }

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    enum class State {
        GATEWAY_CONNECTING,
        GATEWAY_REGISTERING,
        GATEWAY_KEY,
        GATEWAY_READY,
        APP_SERVER_CONNECTING,
        APP_SERVER_KEY,
        APP_SERVER_READY,
    };

    ServerChangeMgr();

    void setState(State state);
    void select(const std::string& host, std::uint16_t port);

    void tick(float seconds);
    void tickDisconnected();
    void tickConnected();
    void leaveConnecting();
    void waitForKey(State ready);
    void sendOldestRequest();
    std::int64_t getTime() const { return static_cast<std::int64_t>(m_time); }
    /// Whether the current wait has lasted that many seconds or hasn't begun.
    bool isDue(int seconds) const;

    void registerDevice();
    void requestServerInfo();
    /// Offers a newer version of the program, once.
    void checkVersion();

    void onRegistered(const Json::Value& reply);
    void onServerInfo(const Json::Value& reply);
    /// What both replies tell.
    void takeServerValues(const Json::Value& reply);

    State m_state = State::GATEWAY_CONNECTING;
    RequestQueue m_queue;
    double m_time = 1;            // seconds that have passed, whatever the machine's clock says
    std::int64_t m_waitStart = 0; // likewise; 0 when not waiting

    int m_newestVersion = 0; // that the service offers
    int m_offeredVersion = 0;
    std::string m_upgradeUrl;

    SessionKeeper m_sessionKeeper{*this};
    AccountUpdates m_accountUpdates;
};
