#include "app/media/capture/encoding/FFmpegEncoder.h"

#include "app/media/capture/stream/CameraServer.h"

void FFmpegEncoder::pushNal(std::string_view unit) {
    if (unit.size() < 2)
        return;
    const int type = unit.front() & 0x1F;
    if (type == 1 || type == 5)
        pushSlice(unit);
    else
        m_server.putVideo(unit);
    count(unit.size());
}

void FFmpegEncoder::pushSlice(std::string_view slice) {
    const bool isLater = slice[1] == 0;
    if (isLater && !m_slice.empty() && m_slice.front() == slice.front()) {
        m_slice.append("\0\0\0\1", 4).append(slice);
        endPicture();
        return;
    }
    endPicture();
    if (isLater) {
        m_server.putVideo(slice);
        return;
    }
    m_slice = slice;
    ++m_pictures;
}

void FFmpegEncoder::endPicture() {
    if (!m_slice.empty())
        m_server.putVideo(m_slice);
    m_slice.clear();
}

void FFmpegEncoder::count(std::size_t size) {
    constexpr int SECONDS = 5;
    m_bytes += size;
    const Clock::time_point now = Clock::now();
    if (now - m_start <= std::chrono::seconds(SECONDS))
        return;
    m_bitrate = static_cast<int>(m_bytes * 8 / 1024 / SECONDS);
    m_frameRate = m_pictures / SECONDS;
    m_start = now;
    m_bytes = 0;
    m_pictures = 0;
}
