#pragma once

#include "app/net/ConnectionValues.h"
#include "app/net/FrameSequence.h"
#include "app/net/FrameSplitter.h"
#include "app/net/LinuxNetConnect.h"
#include "app/net/LinuxUDP.h"
#include "app/net/RelayPage.h"
#include "app/net/SentRequests.h"
#include "app/net/ServiceNotices.h"
#include "app/net/WakeEvent.h"
#include "app/net/hub/HubFileIntake.h"
#include "app/net/hub/RecordingUploads.h"

#include <atomic>
#include <chrono>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <utility>

class P2PClient;
class ServerLink;
class TcpSocket;

enum class ConnectState { NOT_CONNECTED = 0, CONNECTED = 1, BROKEN = 2, CONNECTING = 3 };

/// The connection to the selected server (see ConnectionValues.h): the gateway or an application server.
///
/// Its receive thread connects, reconnects and posts what arrives to `ovq::EventCustonListenerManager`. Only uploads
/// ever wait for the network.
class LinuxNetMgr {
public:
    /// The first call, on the main thread, starts the receive thread and with it the first connect. So the server must
    /// be selected, and the listener manager and the session store must exist by then.
    static LinuxNetMgr* getInstance();

    /// False when the frame was refused: without a connection, or before the client has an address id (but for
    /// GET_ADDR_ID). A refused frame is not kept. Pieces of recorded files (RECORDED_FILE) and media (RELAY_MEDIA) wait
    /// for room in the socket: they belong on threads of their own. Any thread.
    ///
    /// Who waits for the reply gets the request's sequence number; such frames are logged, without their secrets and
    /// but for speech. Media has none.
    bool sendFrame(FrameCommand command, FrameType type, const std::string& body, FrameEncryption encryption,
                   int destination, int* sequence = nullptr);
    /// Whether that request still waits for its reply on the present connection. Any thread.
    bool isWaiting(FrameCommand command, int sequence) { return m_requests.isWaiting(command, sequence); }

    /// The sequence number of the next frame, unless another thread sends one first.
    int getNextSequence() const { return static_cast<int>(m_sequence.getNext()); }

    /// For what the service has to learn, whatever becomes of this connection.
    ServiceNotices& getNotices() { return m_notices; }

    // State, any thread

    ConnectState GetConnectState() const;
    /// Where the connection goes, or went last; empty once it is closed.
    ServerAddress getLiveServer() const;
    std::string getAppServerIp() const { return getLiveServer().host; }
    /// This end of the latest connection as dotted IPv4 text; empty before there was one.
    std::string getLocalAddress() const;
    /// Whether the server has accepted a sign-in on this connection.
    bool isLoggedIn() const { return m_loggedIn; }

    /// Closes the connection and opens it anew, to the server that is selected then. Frames that were accepted before
    /// still go out if the socket takes them within a second. Does nothing unless connected.
    void requestReconnect();

    /// Seconds of silence before a reconnect.
    int getSocketTimeout() const { return m_socketTimeout; }
    void setSocketTimeout(int seconds) { m_socketTimeout = seconds; }
    int getHeartBeatTimeout() const { return m_heartBeatTimeout; }
    void setHeartBeatTimeout(int seconds) { m_heartBeatTimeout = seconds; }

    // The media connection, any thread

    /// Opens it unless it is open already.
    void startNetConnect() { m_netConnect.resume(); }
    void closeNetConnect() { m_netConnect.close(); }
    bool isNetConnectConnected() const { return m_netConnect.getState() == LinuxNetConnect::State::CONNECTED; }
    /// Whether the server takes and sends media on it.
    bool isNetConnectReady() const { return m_netConnect.isBound(); }

    // Direct connections, any thread

    /// Null before the first connect of a registered client. Stays from then on.
    P2PClient* getPeerClient() const;
    /// Gives data to the viewers that asked this phone for that kind (see P2PInputBuffer); live streams come as units
    /// with their headers. False when there is no such viewer.
    bool sendP2PFrame(int kind, const std::string& data);

    /// The page that plays live streams registers here.
    RelayPageHolder& getRelayPage() { return m_relayPage; }

    // Devices in the local network, any thread. False when the frame can't be sent.

    bool sendLanFrame(int command, int type, FrameEncryption encryption, const std::string& body) {
        return m_lan.sendToGroup(command, type, encryption, body);
    }
    bool sendLanFrameTo(int command, int type, FrameEncryption encryption, const std::string& body,
                        const std::string& address) {
        return m_lan.sendTo(command, type, encryption, body, address);
    }

    /// Sends a recording to the service, see `RecordingUploads`.
    bool uploadRecordedFile(const std::string& path, int cameraId, std::int64_t startTime, std::int64_t endTime,
                            int session) {
        return m_recordingUploads.upload(path, cameraId, startTime, endTime, session);
    }
    /// Breaks these off when the program ends.
    void stopRecordedFiles() {
        m_recordingUploads.stop();
        m_notices.stop();
    }

    // Main thread

    /// The server that takes the clips of this hub's cameras, null without one. It is started here.
    FtpServer* getFtpServer() const { return m_hubFileIntake.getServer(); }
    void setFtpServer(std::unique_ptr<FtpServer> server) { m_hubFileIntake.setServer(std::move(server)); }

    /// Meets the peers as the new `DeviceMode` wants it; none with 0.
    void followMode(int mode);
    /// After the machine has woken up: connects anew when the network has changed or the sleep was long.
    void onEnterForeground();

private:
    LinuxNetMgr();
    void stop();

    /// Null when a frame with this command can't be sent now.
    std::shared_ptr<ServerLink> linkFor(FrameCommand command) const;

    // Receive thread

    void runReceiving();
    /// One step: reconnects if need be and reads once. False when the next one had better wait.
    bool receiveOnce();
    bool connectToSelected();
    bool connect(const ServerAddress& server);
    void useLink(TcpSocket socket);
    /// Accepted frames still go out if the socket takes them within the given time.
    void closeLink(std::chrono::milliseconds limit = {});
    void startPeerClient();
    void handlePayload(FrameEncryption encryption, std::string_view payload);
    /// False for a frame that no screen may see.
    bool handleCommand(FrameCommand command, const std::string& body);

    /// Peer client's receive thread: a unit of a live stream.
    void deliverP2PStream(std::string_view unit);

    // Main thread

    /// Lets the connection's clocks run on; ten times a second.
    void update(float dt);
    bool hasNetworkChanged();

    // Copies, as the originals belong to the main thread
    const std::string m_gatewayHost;
    const std::string m_gatewayAddress;

    FrameSequence m_sequence;
    SentRequests m_requests;
    FrameSplitter m_splitter; // receive thread

    mutable std::mutex m_mutex; // guards the next five
    ConnectState m_state = ConnectState::NOT_CONNECTED;
    ServerAddress m_liveServer;
    std::string m_localAddress;              // of the latest connection
    std::shared_ptr<ServerLink> m_link;      // null when closed; set by the receive thread
    std::unique_ptr<P2PClient> m_peerClient; // likewise, once

    std::atomic<bool> m_loggedIn = false;
    std::atomic<int> m_socketTimeout = 15;
    std::atomic<int> m_heartBeatTimeout = 5;
    std::atomic<float> m_silence = 0; // seconds since bytes arrived

    float m_networkClock = 0; // seconds since the network's name was looked at
    std::string m_networkName;

    RelayPageHolder m_relayPage;
    LinuxNetConnect m_netConnect;
    LinuxUDP m_lan;
    ServiceNotices m_notices;
    HubFileIntake m_hubFileIntake;
    RecordingUploads m_recordingUploads;

    WakeEvent m_wake; // a reconnect is asked for, or the end
    std::atomic<bool> m_running = true;
    std::thread m_receiveThread;
};
