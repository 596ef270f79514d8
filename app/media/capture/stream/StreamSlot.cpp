#include "app/media/capture/stream/StreamSlot.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace {

enum UnitType { KEY_PICTURE = 5, SUPPLEMENT = 6, SEQUENCE_PARAMETERS = 7, PICTURE_PARAMETERS = 8 };

} // namespace

// ---- The camera

void StreamSlot::putVideo(std::string_view unit, std::int64_t now) {
    const std::lock_guard lock(m_mutex);
    if (m_readerId == NOBODY || unit.empty())
        return;
    m_lastOffer = getTime(now);
    switch (unit.front() & 0x1F) {
    case SUPPLEMENT:
        break;
    case SEQUENCE_PARAMETERS:
        m_parameterSets.sequence = unit;
        break;
    case PICTURE_PARAMETERS:
        m_parameterSets.picture = unit;
        break;
    case KEY_PICTURE:
        putKeyFrame(unit);
        break;
    default:
        putPicture(unit);
    }
}

void StreamSlot::putKeyFrame(std::string_view unit) {
    // With room for what follows, or the next picture would be lost already.
    constexpr std::size_t HEADROOM = 512 * 1024;
    const auto& [sequence, picture] = m_parameterSets;
    const std::size_t size = sizeof(Record) + 3 * START_CODE.size() + sequence.size() + picture.size() + unit.size();
    m_awaitsKeyFrame = m_ring.getFree() < size + HEADROOM;
    if (m_awaitsKeyFrame)
        return;
    write(StreamFrame::KEY_FRAME, {START_CODE, sequence, START_CODE, picture, START_CODE, unit});
    ++m_pictures;
}

void StreamSlot::putPicture(std::string_view unit) {
    // Without this one the next can't be decoded either.
    m_awaitsKeyFrame = m_awaitsKeyFrame || m_ring.getFree() < sizeof(Record) + START_CODE.size() + unit.size();
    if (m_awaitsKeyFrame)
        return;
    write(StreamFrame::VIDEO, {START_CODE, unit});
    ++m_pictures;
}

void StreamSlot::putAudio(std::string_view frame, std::int64_t now, std::uint32_t age) {
    const std::lock_guard lock(m_mutex);
    if (m_readerId == NOBODY)
        return;
    m_lastOffer = getTime(now);
    if (!m_awaitsKeyFrame && m_ring.getFree() >= sizeof(Record) + frame.size())
        write(StreamFrame::AUDIO, {frame}, age);
}

void StreamSlot::write(std::uint8_t type, std::initializer_list<std::string_view> parts, std::uint32_t age) {
    Record record{type, m_lastOffer, age, 0};
    for (const std::string_view part : parts)
        record.size += static_cast<std::uint32_t>(part.size());
    std::array<char, sizeof(Record)> head;
    std::memcpy(head.data(), &record, sizeof record);
    m_ring.write(head);
    for (const std::string_view part : parts)
        m_ring.write(part);
    m_changed.notify_all();
}

// ---- Readers

void StreamSlot::attach(int readerId, std::int64_t now) {
    const std::lock_guard lock(m_mutex);
    m_readerId = readerId;
    m_attachTime = now;
    m_changed.notify_all();
}

bool StreamSlot::isHeldBy(int readerId) const {
    const std::lock_guard lock(m_mutex);
    return m_readerId == readerId;
}

void StreamSlot::clear() {
    const std::lock_guard lock(m_mutex);
    if (!m_kind.keepsParameterSets)
        m_parameterSets = {};
    dropAll();
    m_readerId = NOBODY;
    m_backlog = {};
    m_changed.notify_all();
}

void StreamSlot::dropAll() {
    m_ring.clear();
    m_pictures = 0;
    m_awaitsKeyFrame = true;
}

std::optional<StreamSlot::ParameterSets> StreamSlot::getParameterSets() const {
    const std::lock_guard lock(m_mutex);
    if (m_parameterSets.sequence.empty() || m_parameterSets.picture.empty())
        return std::nullopt;
    return m_parameterSets;
}

StreamReader::Result StreamSlot::read(int readerId, StreamFrame& frame, std::int64_t now, std::optional<int>& bitrate) {
    const std::lock_guard lock(m_mutex);
    if (m_readerId != readerId)
        return StreamReader::Result::LOST;
    if (m_ring.isEmpty())
        return StreamReader::Result::NOTHING;

    std::array<char, sizeof(Record)> head;
    m_ring.read(head);
    Record record;
    std::memcpy(&record, head.data(), sizeof record);
    frame.type = record.type;
    const std::uint32_t time = getTime(now);
    frame.timestamp = time - std::min(time, record.age);
    frame.payload.resize(record.size);
    m_ring.read(frame.payload);

    if (!frame.isAudio())
        --m_pictures;
    // Times may wrap, and those of the reader before have another beginning: so without signs.
    constexpr std::uint32_t LATEST = 1500;
    if (frame.isKeyFrame() && m_lastOffer - record.time > LATEST)
        dropAll();
    const std::optional<int> manageable = m_backlog.count(m_pictures, record.size, now);
    if (m_kind.adaptsBitrate)
        bitrate = manageable;
    return StreamReader::Result::FRAME;
}

void StreamSlot::wait(int readerId, std::chrono::milliseconds limit) const {
    std::unique_lock lock(m_mutex);
    m_changed.wait_for(lock, limit, [&] { return m_readerId != readerId || !m_ring.isEmpty(); });
}
