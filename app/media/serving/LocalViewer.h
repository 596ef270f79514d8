#pragma once

#include "app/media/serving/LiveReceiver.h"
#include "app/media/serving/UnitEncryption.h"
#include "app/net/TcpSocket.h"

#include <chrono>
#include <string>
#include <string_view>

struct CameraPicture;
struct LocalViewerRequest;
class WakeEvent;

/// A client in the local network that watches this device's camera without the service. Everybody may ask for the
/// stream: only the account's devices have the key to it. Used by one thread.
class LocalViewer final : private LiveReceiver {
public:
    /// Of silence. One that has vanished must not keep the others out.
    struct Patience {
        std::chrono::milliseconds request{10'000};
        std::chrono::milliseconds progress{15'000}; // of what is sent
    };

    /// `end` breaks off everything.
    LocalViewer(TcpSocket socket, const WakeEvent& end, const Patience& patience);

    /// Answers the client's only request. Returns when the connection may be closed.
    void serve();

private:
    std::string readRequest();
    void sendStream();
    void answer(const LocalViewerRequest& request);
    void sendPictures();
    bool sendPicture(const CameraPicture& picture);
    /// Lets the client read the end of an answer: it closes the connection first, or has 3 seconds.
    void awaitClose();

    bool isWanted() override { return !hasLeft(); }
    bool takeHeader(const StreamHeader& header) override;
    bool takeFrame(const StreamFrame& frame) override;

    /// Whether the client has closed the connection, or everything ends. What it still says doesn't matter.
    bool hasLeft();
    bool write(std::string_view bytes);

    TcpSocket m_socket;
    const WakeEvent& m_end;
    const Patience m_patience;
    UnitEncryption m_encryption;
};
