#pragma once

#include "app/net/FrameSequence.h"
#include "app/net/FrameSplitter.h"
#include "app/shell/ConnectionValues.h"

#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

class EventCustonServerFrame;
class ServerLink;

enum class ConnectState { NotConnected = 0, Connected = 1, Broken = 2, Connecting = 3 };

/// The connection to the selected server (see ConnectionValues.h): the gateway or an application server.
///
/// Its receive thread connects, reconnects, signs in again after a reconnect and posts what arrives to
/// `ovq::EventCustonListenerManager`; its send thread writes what was queued. No operation waits for the network.
class LinuxNetMgr {
public:
    /// The first call, on the main thread, starts the threads and with them the first connect. So the server must be
    /// selected, and the listener manager and the session store must exist by then.
    static LinuxNetMgr* getInstance();

    // Sending, any thread. `encryption` and `destination` are those of FrameFormat.h. The result is 1 when the frame is
    // on its way, 0 when it was refused: without a connection, or before the client has an address id (but for
    // command 2). A refused frame is not kept.

    int sendFrame(int command, int type, const std::string& body, int encryption, int destination);
    /// Logs the frame, without its secrets, and gives the sequence number that it carries.
    int sendFrame(int command, int type, const std::string& body, int* sequence, int encryption, int destination);

    // State, any thread

    ConnectState GetConnectState() const;
    /// Where the connection goes, or went last; empty once it is closed.
    ServerAddress getLiveServer() const;
    std::string getAppServerIp() const { return getLiveServer().host; }
    /// Whether the server has accepted a sign-in on this connection.
    bool isLoggedIn() const { return m_loggedIn; }

    /// Closes the connection and opens it anew, to the server that is selected then. Frames that were accepted before
    /// still go out if the socket takes them at once. Does nothing unless connected. Any reason but 0.
    void requestReconnect(int reason);

    // Seconds of silence before a reconnect; main thread sets.

    int getSocketTimeout() const { return m_socketTimeout; }
    void setSocketTimeout(int seconds) { m_socketTimeout = seconds; }
    int getHeartBeatTimeout() const { return m_heartBeatTimeout; }
    void setHeartBeatTimeout(int seconds) { m_heartBeatTimeout = seconds; }

    // Main thread

    /// Lets the connection's clocks run on; ten times a second.
    void update(float dt);
    /// After the machine has woken up: connects anew when the network has changed or the sleep was long.
    void onEnterForeground();

private:
    LinuxNetMgr();

    static void stopAtExit();
    void stopThreads();
    /// Waits at most `seconds`, less when the threads are to stop.
    void pause(float seconds);

    // Receive thread
    void runReceiving();
    bool receiveOnce();
    std::shared_ptr<ServerLink> connectToSelected();
    std::shared_ptr<ServerLink> connect(const ServerAddress& server);
    void signInAgain();
    void closeLink();
    void handlePayload(int encryption, std::string payload);

    // Send thread
    void runSending();

    struct Request;
    int send(const Request& request, bool writeAtOnce, std::uint32_t& sequence);
    std::shared_ptr<ServerLink> getLink() const;
    bool isConnected(ConnectState& state) const;
    void checkIdleTime();
    void checkNetwork();
    /// Main thread's half of a sign-out that the server demands.
    static void prepareFrame(const EventCustonServerFrame& frame);

    FrameSequence m_sequence;
    FrameSplitter m_splitter; // receive thread

    mutable std::mutex m_stateMutex; // guards the next four
    ConnectState m_state = ConnectState::NotConnected;
    int m_reconnectReason = 0;
    ServerAddress m_liveServer;
    std::shared_ptr<ServerLink> m_link; // null when closed

    std::atomic<bool> m_loggedIn = false;
    std::atomic<int> m_socketTimeout = 15;
    std::atomic<int> m_heartBeatTimeout = 5;
    std::atomic<float> m_receiveIdle = 0; // seconds since bytes arrived
    float m_networkCheckClock = 0;        // seconds
    std::string m_networkName;

    std::atomic<bool> m_running = true;
    std::mutex m_pauseMutex;
    std::condition_variable m_pauseEnd;
    std::thread m_receiveThread;
    std::thread m_sendThread;
};
