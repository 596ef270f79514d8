#include "app/media/serving/UnitEncryption.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"

#include <string_view>
#include <utility>

using Kind = RelayPage::StreamData;

namespace {

void appendUnit(std::string& bytes, const StreamFrame& frame) {
    bytes += static_cast<char>(frame.type);
    bytes += int32ToBigEndian(static_cast<int>(frame.timestamp));
    bytes += int32ToBigEndian(static_cast<int>(frame.payload.size()));
    bytes += frame.payload;
}

} // namespace

std::vector<EncryptedPiece> UnitEncryption::encrypt(const StreamFrame& frame, bool isAlone) {
    std::vector<EncryptedPiece> pieces;
    const std::string key = AccountData::getInstance()->getStreamKey();
    if (isAlone) {
        endChain(pieces);
        std::string unit;
        appendUnit(unit, frame);
        pieces.push_back({Kind::WHOLE_UNIT, frame.timestamp, EncodeAESBuffer(key, unit, m_chain.data())});
        m_chain.fill(0);
        return pieces;
    }
    appendUnit(m_waiting, frame);
    const std::size_t wholeBlocks = m_waiting.size() / m_chain.size() * m_chain.size();
    if (wholeBlocks > 0) {
        const std::string_view ready = std::string_view(m_waiting).substr(0, wholeBlocks);
        pieces.push_back({Kind::PIECE, 0, EncodeAESBuffer(key, ready, m_chain.data())});
        m_waiting.erase(0, wholeBlocks);
    }
    return pieces;
}

std::vector<EncryptedPiece> UnitEncryption::finish() {
    std::vector<EncryptedPiece> pieces;
    endChain(pieces);
    return pieces;
}

void UnitEncryption::endChain(std::vector<EncryptedPiece>& pieces) {
    if (!m_waiting.empty())
        pieces.push_back(
            {Kind::PIECE, 0, EncodeAESBuffer(AccountData::getInstance()->getStreamKey(), m_waiting, m_chain.data())});
    dropChain();
}

void UnitEncryption::dropChain() {
    m_waiting.clear();
    m_chain.fill(0);
}

bool LoneKeyFrames::take(const StreamFrame& frame) {
    constexpr std::uint32_t LEAST_DISTANCE = 1000; // milliseconds
    const bool isTooEarly =
        m_lastTime && (frame.timestamp <= *m_lastTime || frame.timestamp - *m_lastTime <= LEAST_DISTANCE);
    if (frame.type != StreamFrame::KEY_FRAME || isTooEarly)
        return false;
    m_lastTime = frame.timestamp;
    return true;
}
