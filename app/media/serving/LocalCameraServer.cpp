#include "app/media/serving/LocalCameraServer.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <poll.h>
#include <utility>

namespace {

constexpr std::size_t MOST_WAITING = 32;

bool hasSpoken(const TcpSocket& client) {
    pollfd entry = {client.getDescriptor(), POLLIN, 0};
    return ::poll(&entry, 1, 0) > 0;
}

} // namespace

LocalCameraServer::LocalCameraServer(std::uint16_t port, const LocalViewer::Patience& patience)
    : m_listener(port),
      m_patience(patience) {
    constexpr int WORKER_COUNT = 7;
    if (!m_listener.isOpen()) {
        engine::log("bind error");
        return;
    }
    m_threads.emplace_back([this] { acceptClients(); });
    for (int i = 0; i < WORKER_COUNT; ++i)
        m_threads.emplace_back([this] { serveClients(); });
}

LocalCameraServer::~LocalCameraServer() {
    m_end.set();
    {
        const std::lock_guard lock(m_mutex);
        m_hasEnded = true;
    }
    m_changed.notify_all();
    for (std::thread& thread : m_threads)
        thread.join();
}

void LocalCameraServer::acceptClients() {
    constexpr int PAUSE = 100; // milliseconds; nobody can flood this device with connections
    do {
        TcpSocket client = m_listener.accept(m_end);
        if (!client.isOpen())
            continue;
        const std::lock_guard lock(m_mutex);
        if (m_waiting.size() == MOST_WAITING)
            m_waiting.erase(findIdlest());
        m_waiting.push_back(std::move(client));
        m_changed.notify_one();
    } while (!m_end.wait(PAUSE));
}

std::deque<TcpSocket>::iterator LocalCameraServer::findIdlest() {
    const auto silent = std::ranges::find_if_not(m_waiting, hasSpoken);
    return silent == m_waiting.end() ? m_waiting.begin() : silent;
}

std::deque<TcpSocket>::iterator LocalCameraServer::findNext() {
    const auto speaking = std::ranges::find_if(m_waiting, hasSpoken);
    return speaking == m_waiting.end() ? m_waiting.begin() : speaking;
}

void LocalCameraServer::serveClients() {
    std::unique_lock lock(m_mutex);
    while (true) {
        m_changed.wait(lock, [this] { return m_hasEnded || !m_waiting.empty(); });
        if (m_hasEnded)
            return;
        const auto next = findNext();
        TcpSocket client = std::move(*next);
        m_waiting.erase(next);
        lock.unlock();
        LocalViewer(std::move(client), m_end, m_patience).serve();
        lock.lock();
    }
}
