#include "app/net/LocalStreamSplitter.h"

#include "app/net/FrameFormat.h"

#include <cstdint>
#include <utility>

namespace {

constexpr std::size_t LengthSize = 2;
constexpr std::size_t UnitHeadSize = 5;
constexpr char StartsChain = 2;

std::size_t headerLength(std::string_view bytes) {
    return static_cast<std::uint8_t>(bytes[0]) | static_cast<std::size_t>(static_cast<std::uint8_t>(bytes[1])) << 8;
}

} // namespace

LocalStreamSplitter::LocalStreamSplitter(HeaderHandler onHeader, UnitHandler onUnit)
    : m_onHeader(std::move(onHeader)),
      m_onUnit(std::move(onUnit)) {}

bool LocalStreamSplitter::feed(std::string_view chunk) {
    m_pending += chunk;
    if (!m_headerDone) {
        takeHeader();
        return true;
    }

    std::string_view bytes = m_pending;
    while (bytes.size() >= UnitHeadSize) {
        const std::size_t length = readFrameInt(bytes, 1);
        if (length > MaxFramePayload)
            return false;
        if (bytes.size() < UnitHeadSize + length)
            break;
        m_onUnit(bytes.substr(UnitHeadSize, length), bytes[0] == StartsChain);
        bytes.remove_prefix(UnitHeadSize + length);
    }
    m_pending.erase(0, m_pending.size() - bytes.size());
    return true;
}

void LocalStreamSplitter::takeHeader() {
    if (m_pending.size() < LengthSize)
        return;
    const std::size_t length = headerLength(m_pending);
    if (m_pending.size() < LengthSize + length)
        return;
    m_onHeader(std::string_view(m_pending).substr(LengthSize, length));
    m_pending.erase(0, LengthSize + length);
    m_headerDone = true;
}
