#pragma once

#include "app/net/FrameSequence.h"
#include "app/net/FrameSplitter.h"
#include "app/net/WakeEvent.h"

#include <atomic>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

class RelayPageHolder;
class ServerLink;
struct FrameFields;

/// A second connection to the selected server, for live media: a phone that works as a camera sends its stream here,
/// and a viewer gets that of the camera it plays.
///
/// It must be bound to the signed-in session before the server takes or sends media. Its receive thread does that, as
/// soon as there is a session. The connection is paused from the start, and again after each end: only `resume` opens
/// it. Any thread may call, unless noted.
class LinuxNetConnect {
public:
    enum class State { NEW = 0, CONNECTED = 1, CLOSED = 2, CONNECTING = 3 };

    /// `timeout` gives the seconds that a server may take to answer a connect, or leave a full socket unread.
    LinuxNetConnect(std::function<int()> timeout, RelayPageHolder& relayPage);
    ~LinuxNetConnect();
    /// Ends the connection for good.
    void stop();

    void resume();
    /// Does nothing while a connect is under way.
    void close();

    /// False when the frame was refused or the connection broke. Waits for room in the socket, so
    /// media doesn't belong on the main thread.
    bool sendFrame(FrameCommand command, FrameType type, const std::string& body, FrameEncryption encryption,
                   int destination);

    State getState() const;
    /// Whether the server has accepted this connection as the session's.
    bool isBound() const;
    bool isPaused() const;

    /// Lets the connection's clocks run on. Main thread, ten times a second.
    void update(float dt);

private:
    // Receive thread

    void runReceiving();
    void connectToSelected();
    void endLink();
    void receiveOnce();
    /// Once on each connection, when there is a session.
    void bindToSession(ServerLink& link);
    void handlePayload(std::string_view payload);
    void relayMedia(const FrameFields& fields, std::string_view body);
    void takeBindReply(const FrameFields& fields, std::string_view body);

    void closeLocked();

    const std::function<int()> m_timeout;
    RelayPageHolder& m_relayPage;

    FrameSequence m_sequence{1};
    FrameSplitter m_splitter; // receive thread

    mutable std::mutex m_mutex; // guards the next four
    State m_state = State::NEW;
    bool m_paused = true;
    bool m_bound = false;
    std::shared_ptr<ServerLink> m_link; // set by the receive thread

    std::atomic<bool> m_bindSent = false;
    std::atomic<float> m_silence = 0; // seconds since bytes arrived

    WakeEvent m_wake; // something has changed for the receive thread
    WakeEvent m_end;  // which also breaks off a connect
    std::atomic<bool> m_running = true;
    std::thread m_receiveThread;
};
