#pragma once

#include "app/net/FrameCommands.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// How frames look on the connections to the service's servers.
//
//   FF | encryption | payload length (4) | payload | check byte
//
// The payload, once decrypted, is an 18-byte header (sequence, source, destination, command, type, body length) and the
// body. All numbers are big-endian.

/// First byte of every frame.
inline constexpr unsigned char FRAME_START_BYTE = 0xFF;
/// A byte of its own between frames that keeps a quiet connection open.
inline constexpr unsigned char KEEP_ALIVE_BYTE = 0xFE;

/// Of the payload.
enum FrameEncryption : std::uint8_t {
    FRAME_PLAIN = 253,
    FRAME_AES = 254, // with the session's frame key
    FRAME_RSA = 255, // with the server's public key; only ever sent
};

enum FrameType : std::uint8_t {
    FRAME_REQUEST = 0, // or a push, when it comes from the server
    FRAME_REPLY = 1,
};

// Destinations besides the address ids of devices

/// The server itself.
inline constexpr int SERVER_ADDR_ID = -1;
/// Everyone who watches this phone's camera.
inline constexpr int VIEWERS_ADDR_ID = -2;

/// In place of a request's sequence number, where a reply doesn't tell which one it answers. Only the first frame of a
/// run has it, and no page waits for the reply to that.
inline constexpr int UNKNOWN_REQUEST = 0;

inline constexpr std::size_t FRAME_HEADER_SIZE = 18;
/// Bytes of a frame besides its payload.
inline constexpr std::size_t FRAME_OVERHEAD = 7;
/// Longest payload that is accepted from a server.
inline constexpr std::size_t MAX_FRAME_PAYLOAD = 0x400000;

/// The header of a frame's payload, but for the body's length.
struct FrameFields {
    std::uint32_t sequence = 0;
    std::uint32_t source = 0;
    std::int32_t destination = SERVER_ADDR_ID;
    FrameCommand command = FrameCommand::NET_ERROR;
    FrameType type = FRAME_REQUEST;
};

/// The whole frame as it travels. `key` is the frame key for AES and PEM text for RSA; any encryption but these two is
/// plain. Empty when the payload can't be encrypted.
std::string buildFrame(const FrameFields& fields, const std::string& body, FrameEncryption encryption,
                       const std::string& key);

/// From a decrypted payload, which must have at least the header's size.
FrameFields readFrameFields(std::string_view payload);
/// Big-endian, from bytes that must be there.
std::uint32_t readFrameInt(std::string_view bytes, std::size_t offset);

/// FF combined by exclusive-or with each byte.
std::uint8_t frameCheckByte(const char* bytes, std::size_t count);
