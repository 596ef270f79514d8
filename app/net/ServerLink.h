#pragma once

#include "app/net/FrameWriter.h"
#include "app/net/TcpSocket.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <functional>
#include <mutex>
#include <string>
#include <thread>

/// One connection to a server, from its connect to its end, with a thread that writes what was queued. The thread that
/// reads also starts and ends it; any thread may send.
class ServerLink {
public:
    /// When the keep-alive byte goes out. Servers drop silent clients.
    enum class KeepAlive {
        WHEN_QUIET, // 3 seconds after the last frame
        ALWAYS,     // every 4 seconds
    };

    /// `timeout` gives the seconds for which the peer may take nothing of what is sent. `onBroken` is called on the
    /// send thread when nothing more can be written.
    ServerLink(TcpSocket socket, KeepAlive keepAlive, int timeout, std::function<void()> onBroken);
    ~ServerLink();

    void start();
    /// Closes the connection and ends the thread. What is queued still goes out if the socket takes it within the given
    /// time.
    void end(std::chrono::milliseconds limit = {});
    /// For when the line is dead: reports the connection as broken. Nothing that it still holds reaches the server when
    /// the line returns, for users have been told by then that it failed. Any thread.
    void giveUp();

    // Sending. Frames that come after the end are dropped.

    void queue(std::string frame);
    /// Never waits: false when the frame can't be started at once.
    bool sendNow(std::string frame);
    /// Waits for room. False when the connection has ended.
    bool sendWaiting(const std::string& frame);

    /// Lets the keep-alive clock run on. Main thread.
    void update(float dt) { m_idle += dt; }

    TcpSocket& getSocket() { return m_socket; }

private:
    void writeQueued(std::chrono::milliseconds limit);
    FrameWriter::Progress tryToSend(std::string frame);
    void runSending();
    void noteFrame();
    void keepAlive();

    TcpSocket m_socket;
    const KeepAlive m_keepAlive;
    const std::function<void()> m_onBroken;

    std::mutex m_mutex;
    std::condition_variable m_changed;
    FrameWriter m_writer; // guarded by m_mutex, as is the next
    bool m_ended = false;

    std::atomic<float> m_idle = 0; // seconds, as the keep-alive rule counts them
    std::thread m_thread;
};
