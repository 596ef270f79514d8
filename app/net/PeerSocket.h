#pragma once

#include "app/net/PeerMessage.h"
#include "app/net/WakeEvent.h"

#include <atomic>
#include <chrono>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <string_view>
#include <thread>

class UdpSocket;

/// The datagram endpoint that peers talk through, and their addresses. Any thread may send. What the messages mean is
/// up to the derived class.
class PeerSocket {
public:
    /// A known peer. Its address is unknown until somebody has told it.
    struct t_PeerInfo {
        PeerAddress address;
        bool heard = false;  // since its record was made or reset
        bool failed = false; // cannot be reached, as others have found
    };

    /// The socket is bound to this port plus an offset.
    static constexpr std::uint16_t FIRST_LOCAL_PORT = 41527;

    virtual ~PeerSocket();
    PeerSocket(const PeerSocket&) = delete;
    PeerSocket& operator=(const PeerSocket&) = delete;

    /// Ends the receive thread. Sending goes on.
    void stopReceiving();

    // Each message goes out in one datagram, or not at all: false.

    /// To a peer whose address is known. `data` follows the payload.
    bool sendMessage(PeerMessage type, int peerId, std::string_view payload, std::string_view data = {});
    bool sendToAddress(PeerMessage type, int target, std::string_view payload, const PeerAddress& address);
    /// To all of the local network.
    bool sendBroadcast(PeerMessage type, int target, std::string_view payload, std::uint16_t port);

protected:
    explicit PeerSocket(std::uint8_t portOffset);

    /// A derived class starts this when it is complete, and stops it in its destructor.
    void startReceiving();

    /// Opens the socket if it is closed. The receive thread does so by itself, once a second until it works.
    bool openSocket();
    /// The receive thread opens it again, on the port that counts then.
    void closeSocket();

    /// 0 while the socket is closed.
    std::uint16_t getLocalPort() const { return m_localPort; }

    // On the receive thread:

    virtual void onDatagram(std::string_view bytes, const PeerAddress& sender) = 0;
    /// Nothing has arrived for that long.
    virtual void onSilence() = 0;
    virtual std::chrono::milliseconds getSilenceTime() { return std::chrono::seconds(2); }

    std::atomic<int> m_ownPeerId = -1; // in every message; -1 before the rendezvous server has given one
    std::atomic<std::uint8_t> m_portOffset;

    std::mutex m_peerMutex;
    std::map<int, t_PeerInfo> m_peers; // by peer id; guarded by m_peerMutex

private:
    std::shared_ptr<UdpSocket> getSocket() const;
    bool send(PeerMessage type, int target, std::string_view payload, std::string_view data,
              const PeerAddress& address) const;
    void runReceiving();

    mutable std::mutex m_socketMutex;
    std::shared_ptr<UdpSocket> m_socket; // guarded by m_socketMutex; whoever uses it last closes it
    std::atomic<std::uint16_t> m_localPort = 0;

    std::atomic<bool> m_running = false;
    WakeEvent m_wake; // the socket was closed, or the end
    std::thread m_thread;
};
