#pragma once

#include <deque>
#include <string>

class TcpSocket;

/// The frames of one connection on their way into its socket. Each goes out whole before any other byte does. Never
/// waits. Not thread-safe.
class FrameWriter {
public:
    enum class Progress { DONE, NO_ROOM, BROKEN };

    explicit FrameWriter(TcpSocket& socket) : m_socket(socket) {}

    void queue(std::string frame) { m_queue.push_back(std::move(frame)); }
    bool isIdle() const { return m_current.empty() && m_queue.empty(); }

    /// Writes queued frames until all are out or the socket is full.
    Progress writeQueued();
    /// Writes one frame ahead of the queue. NoRoom: it could not even be started and is dropped. Done: it is started,
    /// and `writeQueued` completes it.
    Progress writeNow(std::string frame);

private:
    Progress continueCurrent();

    TcpSocket& m_socket;
    std::deque<std::string> m_queue;
    std::string m_current;     // the frame being written; empty for none
    std::size_t m_written = 0; // bytes of it
};
