#include "app/net/SocketDelegate.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <string_view>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>

namespace {

constexpr int BACKLOG = 32;        // all cameras may call at the same moment
constexpr int PASS_INTERVAL = 100; // milliseconds; callbacks are asked for data to send at least that often
constexpr std::size_t LARGEST_RECEIPT = 262'144; // more comes with the next callback

int openListening(int family, const sockaddr* address, socklen_t length) {
    constexpr int ON = 1;
    const int descriptor = ::socket(family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    // Connections of the last server on this port may still be ending.
    ::setsockopt(descriptor, SOL_SOCKET, SO_REUSEADDR, &ON, sizeof ON);
    if (descriptor >= 0 && (::bind(descriptor, address, length) != 0 || ::listen(descriptor, BACKLOG) != 0)) {
        ::close(descriptor);
        return -1;
    }
    return descriptor;
}

/// Has the system find out when the peer has vanished without a word.
void watchPeer(int descriptor) {
    constexpr int ON = 1;
    constexpr int IDLE = 30;     // seconds before the first question
    constexpr int INTERVAL = 10; // likewise, between the next
    constexpr int QUESTIONS = 3;
    ::setsockopt(descriptor, SOL_SOCKET, SO_KEEPALIVE, &ON, sizeof ON);
    ::setsockopt(descriptor, IPPROTO_TCP, TCP_KEEPIDLE, &IDLE, sizeof IDLE);
    ::setsockopt(descriptor, IPPROTO_TCP, TCP_KEEPINTVL, &INTERVAL, sizeof INTERVAL);
    ::setsockopt(descriptor, IPPROTO_TCP, TCP_KEEPCNT, &QUESTIONS, sizeof QUESTIONS);
}

} // namespace

/// Closes its descriptor with the last reference, so that the loop never meets a number that is in use anew.
struct SocketDelegate::Socket {
    Socket(int socketDescriptor, bool listening) : descriptor(socketDescriptor), isListening(listening) {}
    ~Socket() { ::close(descriptor); }
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    const int descriptor;
    const bool isListening;
    std::string unsent; // the rest of the last data; used by the loop alone

    // Guarded by m_mutex
    AcceptCallback onAccept;
    DataCallback onSend;
    DataCallback onReceive;
    EventCallback onClose;
    EventCallback onError;
};

SocketDelegate::SocketDelegate() = default;

SocketDelegate::~SocketDelegate() {
    stop();
}

// ---- Any thread

int SocketDelegate::listen(const std::string& address, int port, int family) {
    int descriptor = -1;
    const std::uint16_t networkPort = htons(static_cast<std::uint16_t>(port));
    if (family == 0) {
        sockaddr_in full = {};
        full.sin_family = AF_INET;
        full.sin_port = networkPort;
        inet_pton(AF_INET, address.c_str(), &full.sin_addr);
        descriptor = openListening(AF_INET, reinterpret_cast<const sockaddr*>(&full), sizeof full);
    } else if (family == 1) {
        sockaddr_in6 full = {};
        full.sin6_family = AF_INET6;
        full.sin6_port = networkPort;
        inet_pton(AF_INET6, address.c_str(), &full.sin6_addr);
        descriptor = openListening(AF_INET6, reinterpret_cast<const sockaddr*>(&full), sizeof full);
    }
    if (descriptor >= 0) {
        const std::lock_guard lock(m_mutex);
        m_sockets.push_back(std::make_shared<Socket>(descriptor, true));
    }
    return descriptor;
}

template <typename Callback>
void SocketDelegate::set(int descriptor, Callback Socket::*member, Callback callback) {
    const std::lock_guard lock(m_mutex);
    for (const SocketPointer& socket : m_sockets)
        if (socket->descriptor == descriptor)
            std::swap((*socket).*member, callback);
    m_wake.set();
}

void SocketDelegate::setAcceptCallback(int listening, AcceptCallback callback) {
    set(listening, &Socket::onAccept, std::move(callback));
}

void SocketDelegate::setSendCallback(int client, DataCallback callback) {
    set(client, &Socket::onSend, std::move(callback));
}

void SocketDelegate::setReceiveCallback(int client, DataCallback callback) {
    set(client, &Socket::onReceive, std::move(callback));
}

void SocketDelegate::setCloseCallback(int client, EventCallback callback) {
    set(client, &Socket::onClose, std::move(callback));
}

void SocketDelegate::setErrorCallback(int socket, EventCallback callback) {
    set(socket, &Socket::onError, std::move(callback));
}

void SocketDelegate::start() {
    if (m_thread.joinable())
        return;
    m_running = true;
    m_thread = std::thread([this] { run(); });
}

void SocketDelegate::stop() {
    m_running = false;
    m_wake.set();
    if (m_thread.joinable())
        m_thread.join();
    std::vector<SocketPointer> sockets; // whose callbacks may own what calls back here
    const std::lock_guard lock(m_mutex);
    std::swap(sockets, m_sockets);
}

void SocketDelegate::closeListenSocket(int listening) {
    close(listening, true);
}

void SocketDelegate::closeClientSocket(int client) {
    close(client, false);
}

void SocketDelegate::close(int descriptor, bool isListening) {
    SocketPointer closed;
    const std::lock_guard lock(m_mutex);
    const auto found = std::find_if(m_sockets.begin(), m_sockets.end(), [&](const SocketPointer& socket) {
        return socket->descriptor == descriptor && socket->isListening == isListening;
    });
    if (found == m_sockets.end())
        return;
    closed = std::move(*found);
    m_sockets.erase(found);
    // The peer hears of it now, even if the loop still holds the socket for a moment.
    ::shutdown(descriptor, SHUT_RDWR);
    m_wake.set();
}

// ---- Loop

void SocketDelegate::run() {
    int patience = PASS_INTERVAL;
    while (m_running) {
        const Pass pass = runOnce(patience);
        if (m_onTick)
            m_onTick();
        if (pass == Pass::STUCK)
            m_wake.wait(PASS_INTERVAL);
        // What has happened may have left something to send.
        patience = pass == Pass::QUIET ? PASS_INTERVAL : 0;
    }
}

SocketDelegate::Pass SocketDelegate::runOnce(int patience) {
    m_wake.clear();
    std::vector<SocketPointer> sockets;
    std::vector<pollfd> events;
    {
        const std::lock_guard lock(m_mutex);
        for (const SocketPointer& socket : m_sockets) {
            if (socket->isListening && !socket->onAccept)
                continue;
            sockets.push_back(socket);
            const short room = socket->unsent.empty() ? 0 : POLLOUT;
            events.push_back({socket->descriptor, static_cast<short>(POLLIN | room), 0});
        }
    }
    events.push_back({m_wake.getDescriptor(), POLLIN, 0});
    const bool isReady = ::poll(events.data(), events.size(), patience) > 0;
    const bool isWoken = events.back().revents != 0;

    // Clients nearly always have room, so that is no reason to wake up. Now it counts.
    for (pollfd& entry : events)
        entry.events = POLLIN | POLLOUT;
    ::poll(events.data(), events.size(), 0);

    bool moved = false;
    for (std::size_t i = 0; i < sockets.size(); ++i) {
        const bool served =
            sockets[i]->isListening ? accept(sockets[i], events[i].revents) : serve(sockets[i], events[i].revents);
        moved = moved || served;
    }
    if (moved || isWoken)
        return Pass::MOVED;
    return isReady ? Pass::STUCK : Pass::QUIET;
}

template <typename Callback>
Callback SocketDelegate::callbackOf(const SocketPointer& socket, Callback Socket::*member) const {
    const std::lock_guard lock(m_mutex);
    const bool isOpen = std::find(m_sockets.begin(), m_sockets.end(), socket) != m_sockets.end();
    return isOpen ? (*socket).*member : nullptr;
}

void SocketDelegate::notify(const SocketPointer& socket, EventCallback Socket::*member) const {
    if (const EventCallback callback = callbackOf(socket, member))
        callback(socket->descriptor);
}

bool SocketDelegate::accept(const SocketPointer& listening, short events) {
    if (events & POLLERR) {
        notify(listening, &Socket::onError);
        return false;
    }
    const AcceptCallback callback = callbackOf(listening, &Socket::onAccept);
    if (!(events & POLLIN) || !callback)
        return false;
    const int descriptor = ::accept4(listening->descriptor, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (descriptor < 0)
        return false;
    watchPeer(descriptor);
    const auto client = std::make_shared<Socket>(descriptor, false);
    {
        const std::lock_guard lock(m_mutex);
        const auto clients = std::count_if(m_sockets.begin(), m_sockets.end(),
                                           [](const SocketPointer& socket) { return !socket->isListening; });
        if (static_cast<std::size_t>(clients) >= MAX_CLIENTS)
            return true;
        m_sockets.push_back(client);
    }
    callback(listening->descriptor, descriptor);
    return true;
}

bool SocketDelegate::serve(const SocketPointer& client, short events) {
    if (events & POLLERR) {
        notify(client, &Socket::onError);
        return false;
    }
    const bool received = (events & POLLIN) && receive(client);
    const bool sent = (events & POLLOUT) && send(client);
    if (events & POLLHUP)
        notify(client, &Socket::onClose);
    return received || sent;
}

bool SocketDelegate::receive(const SocketPointer& client) {
    const DataCallback callback = callbackOf(client, &Socket::onReceive);
    if (!callback)
        return false;
    std::string& data = m_received;
    int waiting = 0; // stays so when the peer has ended; then the read tells
    ::ioctl(client->descriptor, FIONREAD, &waiting);
    data.resize(std::clamp<std::size_t>(static_cast<std::size_t>(waiting), 1, LARGEST_RECEIPT));
    const ssize_t count = ::recv(client->descriptor, data.data(), data.size(), 0);
    data.resize(static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
    if (data.empty()) {
        if (count == 0)
            notify(client, &Socket::onClose);
        else if (errno != EAGAIN && errno != EINTR)
            notify(client, &Socket::onError);
        return false;
    }
    int length = static_cast<int>(data.size());
    callback(client->descriptor, data, length);
    return true;
}

bool SocketDelegate::send(const SocketPointer& client) {
    std::string& data = client->unsent;
    if (data.empty()) {
        int length = 0;
        if (const DataCallback callback = callbackOf(client, &Socket::onSend))
            callback(client->descriptor, data, length);
        data.resize(std::min(data.size(), static_cast<std::size_t>(std::max(length, 0))));
        if (data.empty())
            return false;
    }
    const ssize_t count = ::send(client->descriptor, data.data(), data.size(), MSG_NOSIGNAL);
    data.erase(0, static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
    return count > 0;
}
