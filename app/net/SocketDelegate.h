#pragma once

#include "app/net/WakeEvent.h"

#include <atomic>
#include <cstddef>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

/// A small event loop for TCP servers. One thread watches the listening sockets and their clients, and runs all
/// callbacks; these decide what is read and written. Sockets are known by their descriptors, which the loop owns.
///
/// Any thread may call, callbacks included, unless noted.
class SocketDelegate {
public:
    using AcceptCallback = std::function<void(int listening, int client)>;
    using DataCallback = std::function<void(int client, std::string& data, int& length)>;
    using EventCallback = std::function<void(int socket)>;

    static constexpr std::size_t MAX_CLIENTS = 128;

    SocketDelegate();
    ~SocketDelegate();
    SocketDelegate(const SocketDelegate&) = delete;
    SocketDelegate& operator=(const SocketDelegate&) = delete;

    /// `family` is 0 for IPv4 and 1 for IPv6; a text that is no such address means all of the machine's. Gives the
    /// socket, or -1. It is served once it has an accept callback.
    int listen(const std::string& address, int port, int family);

    void setAcceptCallback(int listening, AcceptCallback callback);
    /// Asked for data whenever the client can take some, but not before all of the last has left.
    void setSendCallback(int client, DataCallback callback);
    void setReceiveCallback(int client, DataCallback callback);
    /// The peer has closed. Comes again until the client is closed here too.
    void setCloseCallback(int client, EventCallback callback);
    void setErrorCallback(int socket, EventCallback callback);
    /// Called at least ten times a second, for what has to happen in time. Before the start.
    void setTickCallback(std::function<void()> callback) { m_onTick = std::move(callback); }

    void start();
    /// Ends the loop and closes all sockets. Not from a callback.
    void stop();

    /// These do nothing with a socket that is closed already.
    void closeListenSocket(int listening);
    void closeClientSocket(int client);

private:
    struct Socket;
    using SocketPointer = std::shared_ptr<Socket>;

    template <typename Callback>
    void set(int descriptor, Callback Socket::*member, Callback callback);
    void close(int descriptor, bool isListening);

    // Loop

    enum class Pass { MOVED, QUIET, STUCK }; // stuck: something waits that nobody takes now

    void run();
    /// Waits so many milliseconds for something to do.
    Pass runOnce(int patience);

    // False where nothing has moved.

    bool accept(const SocketPointer& listening, short events);
    bool serve(const SocketPointer& client, short events);
    bool receive(const SocketPointer& client);
    bool send(const SocketPointer& client);
    void notify(const SocketPointer& socket, EventCallback Socket::*member) const;
    /// A copy to be called without the lock; empty once the socket is closed.
    template <typename Callback>
    Callback callbackOf(const SocketPointer& socket, Callback Socket::*member) const;

    mutable std::mutex m_mutex;
    std::vector<SocketPointer> m_sockets; // oldest first; guarded by m_mutex, as are their callbacks

    std::function<void()> m_onTick;
    WakeEvent m_wake;       // sockets or callbacks have changed
    std::string m_received; // by the last callback's client; the loop's own, so that its memory serves again
    std::atomic<bool> m_running = false;
    std::thread m_thread;
};
