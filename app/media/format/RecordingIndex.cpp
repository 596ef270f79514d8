#include "app/media/format/RecordingIndex.h"

#include <algorithm>

namespace {

constexpr std::uint32_t SECOND = 1000;

} // namespace

bool RecordingIndex::add(bool isKeyFrame, std::uint32_t time, std::size_t size, std::int64_t now) {
    if (isKeyFrame) {
        if (isEmpty()) {
            m_start = now;
            m_firstTime = time;
        }
        m_duration = getDurationUntil(time);
        const std::uint32_t second = m_duration / SECOND;
        // Only the first second takes another key frame: it replaces the entry.
        m_skips = second >= m_keyFrames.size() || (second > 0 && second <= m_lastSecond);
        if (!m_skips) {
            m_keyFrames[second] = {static_cast<std::uint32_t>(m_size), static_cast<std::uint32_t>(size)};
            m_lastSecond = static_cast<std::uint16_t>(second);
        }
    }
    if (m_skips)
        return false;
    m_size += size;
    m_latest = now;
    return true;
}

std::int64_t RecordingIndex::getEnd(std::int64_t now) const {
    constexpr std::int64_t LONGEST_GROUP = 10 * SECOND; // of pictures that follow a key frame
    const std::int64_t lastKeyFrame = m_start + m_duration / SECOND * SECOND;
    return std::clamp(now, lastKeyFrame, lastKeyFrame + LONGEST_GROUP);
}

std::int64_t RecordingIndex::getEnd(std::uint32_t nextTime, std::int64_t now) const {
    return isEarlier(nextTime) ? getEnd(now) : m_start + getDurationUntil(nextTime) / SECOND * SECOND;
}

void RecordingIndex::writeTo(StreamHeader& header) const {
    header.length = std::max<std::uint16_t>(m_lastSecond, 1); // 0 would say that this is a live stream
    header.keyFrames = m_keyFrames;
}
