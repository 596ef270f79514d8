#include "app/net/FrameSplitter.h"

#include "app/foundation/Crypto.h"
#include "app/net/FrameFormat.h"

#include <utility>

namespace {

std::uint8_t byteAt(std::string_view bytes, std::size_t index) {
    return static_cast<std::uint8_t>(bytes[index]);
}

} // namespace

FrameSplitter::FrameSplitter(KeySource frameKey, PayloadHandler deliver)
    : m_frameKey(std::move(frameKey)),
      m_deliver(std::move(deliver)) {}

void FrameSplitter::feed(std::string_view chunk) {
    if (m_pending.empty()) {
        m_pending = takeFrames(chunk);
        return;
    }
    m_pending += chunk;
    const std::size_t left = takeFrames(m_pending).size();
    m_pending.erase(0, m_pending.size() - left);
}

std::string_view FrameSplitter::takeFrames(std::string_view bytes) {
    while (!bytes.empty()) {
        if (byteAt(bytes, 0) == KEEP_ALIVE_BYTE) {
            bytes.remove_prefix(1);
            continue;
        }
        if (byteAt(bytes, 0) != FRAME_START_BYTE)
            return {};
        if (bytes.size() < FRAME_OVERHEAD)
            return bytes;

        const auto encryption = static_cast<FrameEncryption>(byteAt(bytes, 1));
        const std::size_t length = readFrameInt(bytes, 2);
        if (encryption < FRAME_PLAIN || length > MAX_FRAME_PAYLOAD)
            return {};
        if (bytes.size() < length + FRAME_OVERHEAD)
            return bytes;
        const std::size_t checkIndex = length + FRAME_OVERHEAD - 1;
        if (frameCheckByte(bytes.data() + 1, checkIndex - 1) != byteAt(bytes, checkIndex))
            return {};

        open(encryption, bytes.substr(FRAME_OVERHEAD - 1, length));
        bytes.remove_prefix(length + FRAME_OVERHEAD);
    }
    return {};
}

void FrameSplitter::open(FrameEncryption encryption, std::string_view payload) {
    std::string decrypted;
    if (encryption == FRAME_AES) {
        decrypted = DecodeAES(m_frameKey(), payload);
        payload = decrypted;
    }
    // Servers have no key to encrypt with RSA for this client.
    if (encryption != FRAME_RSA && payload.size() > FRAME_HEADER_SIZE)
        m_deliver(encryption, payload);
}
