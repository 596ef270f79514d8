#include "app/net/FrameWriter.h"

#include "app/net/TcpSocket.h"

#include <string_view>

FrameWriter::Progress FrameWriter::writeQueued() {
    while (true) {
        if (const Progress progress = continueCurrent(); progress != Progress::DONE)
            return progress;
        if (m_queue.empty())
            return Progress::DONE;
        m_current = std::move(m_queue.front());
        m_queue.pop_front();
    }
}

FrameWriter::Progress FrameWriter::writeNow(std::string frame) {
    if (const Progress progress = continueCurrent(); progress != Progress::DONE)
        return progress;
    m_current = std::move(frame);
    const Progress progress = continueCurrent();
    if (progress == Progress::NO_ROOM && m_written > 0)
        return Progress::DONE;
    if (progress == Progress::NO_ROOM)
        m_current.clear();
    return progress;
}

FrameWriter::Progress FrameWriter::continueCurrent() {
    while (m_written < m_current.size()) {
        const TcpSocket::Result result = m_socket.write(std::string_view(m_current).substr(m_written));
        if (result.status == TcpSocket::Status::NOT_YET)
            return Progress::NO_ROOM;
        if (result.status == TcpSocket::Status::CLOSED)
            return Progress::BROKEN;
        m_written += result.count;
    }
    m_current.clear();
    m_written = 0;
    return Progress::DONE;
}
