#pragma once

#include "app/net/P2PInputBuffer.h"
#include "app/net/P2POutputBuffer.h"
#include "app/net/PeerSocket.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>

/// Streams from a camera straight to a viewer, without the service's servers in between. Both ends run this client. A
/// rendezvous server brings them together: it gives every client a peer id, and tells two of them each other's address.
/// No page watches a camera in this way yet, so the viewer's side has no caller but its tests.
///
/// Any thread may call. Locks are taken in this order: transfers, one transfer, peers.
class P2PClient final : public PeerSocket {
public:
    enum class Role : std::uint8_t { VIEWER = 0, CAMERA = 1 };

    /// Gets each unit of a live stream (see P2PInputBuffer) on the receive thread, which holds no lock then.
    using LiveUnitHandler = std::function<void(std::string_view unit)>;

    /// Registers with the rendezvous server at that IPv4 address, on this port and the next.
    P2PClient(const std::string& rendezvousHost, std::uint16_t rendezvousPort, Role role, LiveUnitHandler onLiveUnit);
    ~P2PClient() override;

    bool isRegistered() const { return m_registered; }
    /// Leaves the rendezvous server, until it asks for a new registration.
    void signOff();
    /// A change signs off and moves the client to another local port.
    void setCameraMode(bool camera);

    // The viewer's side

    enum class PeerState { FAILED = -1, SEARCHING = 0, FOUND = 1, HEARD = 2 };

    /// False when this client's network lets no peer in.
    bool connectToPeer(int peerId);
    PeerState getPeerState(int peerId);

    /// Asks a peer that was found for a stream, which replaces the one before. What is not a live stream arrives as
    /// frames with PLAYER_CAMERA_CHANNEL from that peer. The cookie id tells the caller's requests apart.
    void sendDataRequest(int peerId, int kind, int cookieId);
    void sendStop(int peerId, int cookieId);
    /// Tells the camera that a transfer is over; with `close` this side takes no more of the latest one either.
    void endTransfer(int peerId, bool close, int cookieId);

    // The camera's side

    /// Gives a unit to all viewers that asked for that kind. True when there was one.
    bool sendToPeers(int kind, std::string_view unit);

private:
    using TransferKey = std::pair<int, int>; // peer id, cookie id

    /// A viewer's request.
    struct Transfer {
        std::uint32_t viewerHost; // nobody else may steer it
        std::unique_ptr<P2POutputBuffer> buffer;
    };

    void onDatagram(std::string_view bytes, const PeerAddress& sender) override;
    void onSilence() override;
    std::chrono::milliseconds getSilenceTime() override;

    void registerToServer();
    bool sendToRendezvous(PeerMessage type, std::string_view payload = {});

    // Messages
    void onRendezvousMessage(PeerMessage type, std::string_view bytes);
    void onRegistered(std::string_view bytes);
    void onPeerReady(int peerId, const PeerAddress& address);
    void noteHeard(int peerId);
    /// False for a peer that this client has not asked for.
    bool setPeerAddress(int peerId, const PeerAddress& address);
    void setPeerFailed(int peerId);
    void startTransfer(int peerId, int kind, int cookieId, const PeerAddress& viewer);
    bool removeTransfer(const TransferKey& key);
    /// What a viewer says of a stream that this camera sends him.
    void steerTransfer(PeerMessage type, int viewerId, std::string_view bytes, const PeerAddress& sender);
    void onStop(const TransferKey& key);
    void onChunk(int peerId, std::string_view bytes);
    void acknowledge(int peerId, int cookieId, const P2PInputBuffer::Acknowledgement& what);
    void deliver(int peerId, int kind, const std::string& unit) const;

    bool isCamera() const { return m_portOffset == static_cast<std::uint8_t>(Role::CAMERA); }

    const std::uint32_t m_rendezvousHost;
    const std::uint16_t m_rendezvousPort;
    const LiveUnitHandler m_onLiveUnit;

    std::atomic<bool> m_registered = false;
    std::atomic<bool> m_registering = false; // asked, not yet answered
    std::atomic<bool> m_coneNat = false;     // peers can get in

    std::mutex m_transferMutex;
    std::map<TransferKey, Transfer> m_transfers; // changed by the receive thread alone, under m_transferMutex

    std::mutex m_inputMutex;
    std::unique_ptr<P2PInputBuffer> m_input; // the latest request's, null before one; guarded by m_inputMutex
};
