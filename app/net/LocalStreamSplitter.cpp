#include "app/net/LocalStreamSplitter.h"

#include "app/net/FrameFormat.h"
#include "app/net/RelayPage.h"

#include <cstdint>
#include <utility>

namespace {

constexpr std::size_t LENGTH_SIZE = 2;
constexpr std::size_t UNIT_HEAD_SIZE = 5;

std::size_t headerLength(std::string_view bytes) {
    return static_cast<std::uint8_t>(bytes[0]) | static_cast<std::size_t>(static_cast<std::uint8_t>(bytes[1])) << 8;
}

} // namespace

LocalStreamSplitter::LocalStreamSplitter(HeaderHandler onHeader, UnitHandler onUnit)
    : m_onHeader(std::move(onHeader)),
      m_onUnit(std::move(onUnit)) {}

bool LocalStreamSplitter::feed(std::string_view chunk) {
    m_pending += chunk;
    if (!m_headerDone)
        takeHeader();
    if (!m_headerDone)
        return true;

    std::string_view bytes = m_pending;
    while (bytes.size() >= UNIT_HEAD_SIZE) {
        const std::size_t length = readFrameInt(bytes, 1);
        if (length > MAX_FRAME_PAYLOAD)
            return false;
        if (bytes.size() < UNIT_HEAD_SIZE + length)
            break;
        m_onUnit(bytes.substr(UNIT_HEAD_SIZE, length),
                 static_cast<RelayPage::StreamData>(bytes[0]) == RelayPage::StreamData::WHOLE_UNIT);
        bytes.remove_prefix(UNIT_HEAD_SIZE + length);
    }
    m_pending.erase(0, m_pending.size() - bytes.size());
    return true;
}

void LocalStreamSplitter::takeHeader() {
    if (m_pending.size() < LENGTH_SIZE)
        return;
    const std::size_t length = headerLength(m_pending);
    if (m_pending.size() < LENGTH_SIZE + length)
        return;
    m_onHeader(std::string_view(m_pending).substr(LENGTH_SIZE, length));
    m_pending.erase(0, LENGTH_SIZE + length);
    m_headerDone = true;
}
