#pragma once

#include "app/net/LocalStreamSplitter.h"
#include "app/net/TcpSocket.h"
#include "app/net/WakeEvent.h"

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>
#include <thread>

class RelayPageHolder;

/// Plays the stream of a phone that works as a camera in the same local network, without the service. The page gets its
/// header as if a server had relayed it.
class LinuxTcpClient {
public:
    explicit LinuxTcpClient(RelayPageHolder& relayPage);
    /// Ends the stream. The page must not hold the relay page's lock then.
    ~LinuxTcpClient();
    LinuxTcpClient(const LinuxTcpClient&) = delete;
    LinuxTcpClient& operator=(const LinuxTcpClient&) = delete;

    /// Once: a client connects a single time. When the phone can't be reached, or breaks off, the page is told to play
    /// through the service.
    void open(const std::string& host, std::uint16_t port);
    /// Any thread.
    void Disconnect();

private:
    void run(const std::string& host, std::uint16_t port);
    void receive(TcpSocket& socket);
    void leaveToService();
    void postHeader(std::string_view header);

    RelayPageHolder& m_relayPage;
    LocalStreamSplitter m_splitter;
    std::atomic<bool> m_disconnected = false;
    WakeEvent m_wake; // set with it
    std::thread m_thread;
};
