#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

class WakeEvent;
struct SocketAddress;

/// A connected, non-blocking TCP socket. One thread reads and owns it; others may write and wait meanwhile.
class TcpSocket {
public:
    enum class Status { DONE, NOT_YET, CLOSED };

    struct Result {
        Status status = Status::CLOSED;
        std::size_t count = 0; // bytes moved
    };

    /// Of the system, for this socket; in bytes.
    struct BufferSizes {
        int receive = 16'384;
        int send = 131'072;
    };

    TcpSocket() = default;
    ~TcpSocket();
    TcpSocket(TcpSocket&& other) noexcept;
    TcpSocket& operator=(TcpSocket&& other) noexcept;

    /// Not open when the peer doesn't answer within `milliseconds` or `cancel` is set meanwhile.
    static TcpSocket connect(const SocketAddress& address, BufferSizes buffers, int milliseconds,
                             const WakeEvent& cancel);
    /// Tries one address of the host after the other; the time counts for each.
    static TcpSocket connect(const std::string& host, std::uint16_t port, BufferSizes buffers, int milliseconds,
                             const WakeEvent& cancel);

    bool isOpen() const { return m_descriptor >= 0; }
    int getDescriptor() const { return m_descriptor; }

    /// This end, without the port. Empty when the system can't tell.
    std::string getLocalAddress() const;

    /// Done with a count of 0: the peer has ended its side.
    Result read(char* buffer, std::size_t size);
    /// Takes what there is room for.
    Result write(std::string_view bytes);
    /// What the peer hasn't got within that time it never gets: the connection is broken then. Holds beyond the end of
    /// the socket, and of the program, where the system would go on trying for minutes.
    void limitDelivery(int milliseconds);

    /// False when there is no room after that time. True also when the socket has ended.
    bool waitForRoom(int milliseconds) const;

    /// Ends the connection in both directions and with it every wait for the socket. Any thread.
    void shutDown();
    /// The same for a dead connection: what the peer hasn't got yet is dropped with the socket, where the system would
    /// go on trying to deliver it.
    void giveUp();

private:
    friend class TcpListener;

    explicit TcpSocket(int descriptor) : m_descriptor(descriptor) {}

    int m_descriptor = -1;
};
