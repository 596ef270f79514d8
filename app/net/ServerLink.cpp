#include "app/net/ServerLink.h"

#include "app/net/FrameFormat.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace {

// On a slow line room takes as long as it takes. The system ends a connection whose peer takes nothing.
constexpr int NO_LIMIT = -1;

} // namespace

ServerLink::ServerLink(TcpSocket socket, KeepAlive keepAlive, int timeout, std::function<void()> onBroken)
    : m_socket(std::move(socket)),
      m_keepAlive(keepAlive),
      m_onBroken(std::move(onBroken)),
      m_writer(m_socket) {
    constexpr int LONGEST_DELIVERY = 14; // seconds: pages tell their users after 15 that a request has failed
    m_socket.limitDelivery(1000 * std::min(timeout, LONGEST_DELIVERY));
}

ServerLink::~ServerLink() = default;

void ServerLink::start() {
    m_thread = std::thread([this] { runSending(); });
}

void ServerLink::end(std::chrono::milliseconds limit) {
    writeQueued(limit);
    {
        const std::lock_guard lock(m_mutex);
        m_ended = true;
    }
    m_socket.shutDown();
    m_changed.notify_all();
    m_thread.join();
}

void ServerLink::giveUp() {
    m_socket.giveUp();
    m_onBroken();
}

void ServerLink::writeQueued(std::chrono::milliseconds limit) {
    using std::chrono::steady_clock;
    const steady_clock::time_point end = steady_clock::now() + limit;
    while (true) {
        {
            const std::lock_guard lock(m_mutex);
            if (m_writer.writeQueued() != FrameWriter::Progress::NO_ROOM)
                return;
        }
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - steady_clock::now());
        if (left.count() <= 0 || !m_socket.waitForRoom(static_cast<int>(left.count())))
            return;
    }
}

void ServerLink::queue(std::string frame) {
    {
        const std::lock_guard lock(m_mutex);
        if (m_ended)
            return;
        m_writer.queue(std::move(frame));
    }
    m_changed.notify_all();
}

bool ServerLink::sendNow(std::string frame) {
    return tryToSend(std::move(frame)) == FrameWriter::Progress::DONE;
}

bool ServerLink::sendWaiting(const std::string& frame) {
    while (true) {
        const FrameWriter::Progress progress = tryToSend(frame);
        if (progress != FrameWriter::Progress::NO_ROOM)
            return progress == FrameWriter::Progress::DONE;
        m_socket.waitForRoom(NO_LIMIT);
    }
}

FrameWriter::Progress ServerLink::tryToSend(std::string frame) {
    bool complete = false;
    {
        const std::lock_guard lock(m_mutex);
        const FrameWriter::Progress progress =
            m_ended ? FrameWriter::Progress::BROKEN : m_writer.writeNow(std::move(frame));
        if (progress != FrameWriter::Progress::DONE)
            return progress;
        noteFrame();
        complete = m_writer.isIdle();
    }
    if (!complete)
        m_changed.notify_all();
    return FrameWriter::Progress::DONE;
}

void ServerLink::runSending() {
    using namespace std::chrono_literals;
    std::unique_lock lock(m_mutex);
    while (!m_ended) {
        if (!m_writer.isIdle())
            noteFrame();
        FrameWriter::Progress progress = m_writer.writeQueued();
        if (progress == FrameWriter::Progress::DONE) {
            keepAlive();
            m_changed.wait_for(lock, 100ms, [this] { return m_ended || !m_writer.isIdle(); });
            continue;
        }
        lock.unlock();
        if (progress == FrameWriter::Progress::BROKEN) {
            giveUp();
            return;
        }
        m_socket.waitForRoom(NO_LIMIT);
        lock.lock();
    }
}

void ServerLink::noteFrame() {
    if (m_keepAlive == KeepAlive::WHEN_QUIET)
        m_idle = 0;
}

void ServerLink::keepAlive() {
    const float limit = m_keepAlive == KeepAlive::WHEN_QUIET ? 3 : 4;
    if (m_idle <= limit)
        return;
    m_idle = 0;
    m_writer.writeNow(std::string(1, static_cast<char>(KEEP_ALIVE_BYTE)));
}
