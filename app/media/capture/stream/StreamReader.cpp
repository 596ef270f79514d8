#include "app/media/capture/stream/StreamReader.h"

#include "app/media/capture/stream/CameraServer.h"
#include "app/media/capture/stream/StreamSlot.h"

#include <utility>

namespace {

/// As the service's players know it; see StreamHeader.
constexpr std::uint32_t codeOf(const char (&name)[5]) {
    std::uint32_t code = 0;
    for (int i = 3; i >= 0; --i)
        code = code << 8 | static_cast<std::uint8_t>(name[i]);
    return code;
}

} // namespace

StreamReader::StreamReader(CameraServer& server, std::shared_ptr<StreamSlot> slot, int id)
    : m_server(&server),
      m_slot(std::move(slot)),
      m_id(id) {}

StreamReader::~StreamReader() {
    detach();
}

StreamReader::StreamReader(StreamReader&& other) noexcept = default;

StreamReader& StreamReader::operator=(StreamReader&& other) noexcept {
    if (this == &other)
        return *this;
    detach();
    m_server = other.m_server;
    m_slot = std::move(other.m_slot);
    m_id = other.m_id;
    return *this;
}

void StreamReader::detach() {
    if (m_slot)
        m_server->detach(m_slot, m_id);
}

std::optional<StreamHeader> StreamReader::getHeader() const {
    const std::optional<StreamSlot::ParameterSets> sets = m_slot->getParameterSets();
    if (!sets)
        return std::nullopt;
    const std::uint32_t size = m_server->m_pictureSize;
    StreamHeader header;
    header.videoCodec = codeOf("avc1");
    header.width = static_cast<std::uint16_t>(size >> 16);
    header.height = static_cast<std::uint16_t>(size);
    header.videoExtradata.append(StreamSlot::START_CODE)
        .append(sets->sequence)
        .append(StreamSlot::START_CODE)
        .append(sets->picture);
    header.audioCodec = codeOf("mp4a");
    header.channels = 1;
    header.sampleRate = 8000;
    header.audioExtradata = "\x0D\x88"; // what the service's players expect; the frames are of low complexity
    return header;
}

StreamReader::Result StreamReader::getData(StreamFrame& frame) {
    std::optional<int> bitrate;
    const Result result = m_slot->read(m_id, frame, m_server->m_clock(), bitrate);
    if (bitrate)
        m_server->adapt(m_slot, m_id, *bitrate);
    return result;
}

void StreamReader::waitForData(std::chrono::milliseconds limit) const {
    m_slot->wait(m_id, limit);
}
