#pragma once

#include "app/media/serving/LocalViewer.h"
#include "app/net/TcpListener.h"
#include "app/net/WakeEvent.h"

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

/// Serves this device's own camera to viewers in the local network, several at once; a limited number waits.
class LocalCameraServer {
public:
    /// Where the program's own viewers look for it.
    static constexpr std::uint16_t PORT = 18'080;

    /// Serves nobody when the port is taken.
    explicit LocalCameraServer(std::uint16_t port = PORT, const LocalViewer::Patience& patience = {});
    /// Ends all connections; the port is free afterwards.
    ~LocalCameraServer();
    LocalCameraServer(const LocalCameraServer&) = delete;
    LocalCameraServer& operator=(const LocalCameraServer&) = delete;

    std::uint16_t getPort() const { return m_listener.getPort(); }

private:
    void acceptClients();
    void serveClients();
    // Among those who wait, which are some: who said something already comes before silent ones. Under the lock.
    std::deque<TcpSocket>::iterator findNext();
    std::deque<TcpSocket>::iterator findIdlest();

    const TcpListener m_listener;
    const LocalViewer::Patience m_patience;
    WakeEvent m_end;

    std::mutex m_mutex; // guards the next three
    std::condition_variable m_changed;
    std::deque<TcpSocket> m_waiting;
    bool m_hasEnded = false;

    std::vector<std::thread> m_threads;
};
