#include "app/player/StreamIntake.h"

#include "app/net/AccountData.h"

#include <utility>

namespace {

// In units of the stream's header: milliseconds, as cameras count them.
constexpr std::uint32_t LONGEST_GAP = 10'000;
constexpr std::uint32_t TIME_AFTER_GAP = 100;

} // namespace

void StreamIntake::open() {
    const std::scoped_lock lock(m_assemblyMutex, m_mutex);
    if (m_isForRecordings)
        return;
    m_isOpen = true;
    m_units.clear();
    m_frames.clear();
    m_clockOffsets.clear();
    m_lastTime = 0;
}

void StreamIntake::openForRecordings() {
    close();
    const std::lock_guard lock(m_assemblyMutex);
    m_isForRecordings = true;
}

void StreamIntake::close() {
    const std::scoped_lock lock(m_assemblyMutex, m_mutex);
    m_isOpen = false;
    m_isForRecordings = false;
    m_frames.clear();
}

bool StreamIntake::isOpen() const {
    const std::lock_guard lock(m_assemblyMutex);
    return m_isOpen;
}

void StreamIntake::receive(std::string_view data, RelayPage::StreamData kind) {
    const std::lock_guard assemblyLock(m_assemblyMutex);
    if (!m_isOpen)
        return;
    if (kind == RelayPage::StreamData::WHOLE_UNIT)
        m_units.clear();
    m_units.appendEncrypted(data, AccountData::getInstance()->getStreamKey());
    while (std::optional<StreamFrame> frame = m_units.next()) {
        const std::lock_guard lock(m_mutex);
        if (setTime(*frame) && m_frames.size() < CAPACITY) {
            m_frames.push_back(std::move(*frame));
            m_arrived.notify_one();
        }
    }
    if (kind == RelayPage::StreamData::WHOLE_UNIT)
        m_units.clear();
}

bool StreamIntake::put(StreamFrame& frame, std::uint32_t time) {
    const std::lock_guard lock(m_mutex);
    if (m_frames.size() >= CAPACITY)
        return false;
    frame.timestamp = time;
    m_frames.push_back(std::move(frame));
    m_arrived.notify_one();
    return true;
}

bool StreamIntake::setTime(StreamFrame& frame) {
    if (m_clockOffsets.empty()) {
        m_firstTime = frame.timestamp;
        m_clockOffsets.push_back({0, frame.timestamp});
    }
    std::uint32_t time = frame.timestamp - m_clockOffsets.back().lead;
    if (frame.timestamp < m_firstTime || (time > m_lastTime && time - m_lastTime > LONGEST_GAP)) {
        // The stream had a gap, or the camera has set its clock. Pictures can only go on from a key frame.
        if (!frame.isKeyFrame())
            return false;
        time = m_lastTime + TIME_AFTER_GAP;
        m_firstTime = frame.timestamp;
        m_clockOffsets.push_back({time, frame.timestamp - time});
    }
    frame.timestamp = m_lastTime = time;
    return true;
}

std::optional<StreamFrame> StreamIntake::pop(const std::stop_token& stop) {
    std::unique_lock lock(m_mutex);
    if (!m_arrived.wait(lock, stop, [this] { return !m_frames.empty(); }) || stop.stop_requested())
        return std::nullopt;
    StreamFrame frame = std::move(m_frames.front());
    m_frames.pop_front();
    return frame;
}

std::uint32_t StreamIntake::toCameraTime(std::uint32_t time) {
    const std::lock_guard lock(m_mutex);
    while (m_clockOffsets.size() > 1 && m_clockOffsets[1].from <= time)
        m_clockOffsets.pop_front();
    return m_clockOffsets.empty() ? time : time + m_clockOffsets.front().lead;
}
