#include "app/net/FrameWriter.h"

#include "app/net/TcpSocket.h"

#include <string_view>

FrameWriter::Progress FrameWriter::writeQueued() {
    while (true) {
        if (const Progress progress = continueCurrent(); progress != Progress::Done)
            return progress;
        if (m_queue.empty())
            return Progress::Done;
        m_current = std::move(m_queue.front());
        m_queue.pop_front();
    }
}

FrameWriter::Progress FrameWriter::writeNow(std::string frame) {
    if (const Progress progress = continueCurrent(); progress != Progress::Done)
        return progress;
    m_current = std::move(frame);
    const Progress progress = continueCurrent();
    if (progress == Progress::NoRoom && m_written > 0)
        return Progress::Done;
    if (progress == Progress::NoRoom)
        m_current.clear();
    return progress;
}

FrameWriter::Progress FrameWriter::continueCurrent() {
    while (m_written < m_current.size()) {
        const TcpSocket::Result result = m_socket.write(std::string_view(m_current).substr(m_written));
        if (result.status == TcpSocket::Status::TryAgain)
            return Progress::NoRoom;
        if (result.status == TcpSocket::Status::Closed)
            return Progress::Broken;
        m_written += result.count;
    }
    m_current.clear();
    m_written = 0;
    return Progress::Done;
}
