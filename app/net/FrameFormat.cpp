#include "app/net/FrameFormat.h"

#include "app/foundation/Crypto.h"
#include "app/net/CNetData.h"

#include <cstring>

namespace {

constexpr std::size_t RSA_PIECE_SIZE = 128;

std::string encodeInnerFrame(const FrameFields& fields, const std::string& body) {
    char header[FRAME_HEADER_SIZE];
    CNetData writer;
    writer.setBuffer(header, sizeof header);
    writer.putInt(fields.sequence);
    writer.putInt(fields.source);
    writer.putInt(static_cast<std::uint32_t>(fields.destination));
    writer.putByte(static_cast<std::uint8_t>(fields.command));
    writer.putByte(fields.type);
    writer.putInt(static_cast<std::uint32_t>(body.size()));

    std::string frame;
    frame.reserve(sizeof header + body.size());
    return frame.append(header, sizeof header).append(body);
}

} // namespace

std::string buildFrame(const FrameFields& fields, const std::string& body, FrameEncryption encryption,
                       const std::string& key) {
    std::string payload = encodeInnerFrame(fields, body);
    if (encryption == FRAME_AES)
        payload = EncodeAES(key, payload);
    else if (encryption == FRAME_RSA)
        payload = EncodeRSA(key, payload, RSA_PIECE_SIZE);
    else
        encryption = FRAME_PLAIN;
    if (payload.empty())
        return {};

    char start[FRAME_OVERHEAD - 1];
    CNetData writer;
    writer.setBuffer(start, sizeof start);
    writer.putByte(FRAME_START_BYTE);
    writer.putByte(encryption);
    writer.putInt(static_cast<std::uint32_t>(payload.size()));

    std::string frame;
    frame.reserve(payload.size() + FRAME_OVERHEAD);
    frame.append(start, sizeof start).append(payload);
    frame += static_cast<char>(frameCheckByte(frame.data() + 1, frame.size() - 1));
    return frame;
}

FrameFields readFrameFields(std::string_view payload) {
    return {readFrameInt(payload, 0), readFrameInt(payload, 4), static_cast<std::int32_t>(readFrameInt(payload, 8)),
            static_cast<FrameCommand>(payload[12]), static_cast<FrameType>(payload[13])};
}

std::uint32_t readFrameInt(std::string_view bytes, std::size_t offset) {
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < 4; ++i)
        value = value << 8 | static_cast<std::uint8_t>(bytes[offset + i]);
    return value;
}

std::uint8_t frameCheckByte(const char* bytes, std::size_t count) {
    // Eight lanes at a time: every received byte passes here.
    std::uint64_t lanes = 0;
    for (; count >= sizeof lanes; bytes += sizeof lanes, count -= sizeof lanes) {
        std::uint64_t next;
        std::memcpy(&next, bytes, sizeof next);
        lanes ^= next;
    }
    lanes ^= lanes >> 32;
    lanes ^= lanes >> 16;
    lanes ^= lanes >> 8;
    auto check = static_cast<std::uint8_t>(0xFF ^ lanes);
    for (; count > 0; ++bytes, --count)
        check ^= static_cast<std::uint8_t>(*bytes);
    return check;
}
