#include "app/media/format/FrameUnits.h"

#include "app/foundation/Crypto.h"
#include "app/net/FrameFormat.h"

namespace {

constexpr std::size_t HEAD_SIZE = 9;
constexpr std::size_t MAX_PAYLOAD = 0x400000; // more than any camera's key frame
constexpr std::uint8_t UNIT_BIT = 0x80;

} // namespace

void FrameUnits::append(std::string_view decrypted) {
    if (m_ended)
        return;
    m_bytes.erase(0, m_taken);
    m_taken = 0;
    m_bytes += decrypted;
}

void FrameUnits::appendEncrypted(std::string_view blocks, const std::string& key) {
    append(DecodeAESBuffer(key, blocks, m_chain.data()));
}

std::optional<StreamFrame> FrameUnits::next() {
    while (m_bytes.size() > m_taken) {
        const std::string_view rest = std::string_view(m_bytes).substr(m_taken);
        const auto type = static_cast<std::uint8_t>(rest[0]);
        const std::size_t length = rest.size() < HEAD_SIZE ? 0 : readFrameInt(rest, 5);
        if (!(type & UNIT_BIT) || length > MAX_PAYLOAD) {
            clear();
            m_ended = true;
            return std::nullopt;
        }
        if (rest.size() < HEAD_SIZE + length)
            return std::nullopt;
        m_taken += HEAD_SIZE + length;
        if (length > 0)
            return StreamFrame{type, readFrameInt(rest, 1), std::string(rest.substr(HEAD_SIZE, length))};
    }
    return std::nullopt;
}

void FrameUnits::clear() {
    m_bytes.clear();
    m_taken = 0;
    m_ended = false;
    m_chain.fill(0);
}
