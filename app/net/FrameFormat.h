#pragma once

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
inline constexpr unsigned char FrameStartByte = 0xFF;
/// A byte of its own between frames that keeps a quiet connection open.
inline constexpr unsigned char KeepAliveByte = 0xFE;

// Encryption of the payload
inline constexpr int FramePlain = 253;
inline constexpr int FrameAES = 254; // with the session's frame key
inline constexpr int FrameRSA = 255; // with the server's public key; only ever sent

// Frame types
inline constexpr int FrameRequest = 0;
inline constexpr int FrameReply = 1;

/// Destination of a frame that is meant for the server itself.
inline constexpr int ServerAddrId = -1;

inline constexpr std::size_t FrameHeaderSize = 18;
/// Bytes of a frame besides its payload.
inline constexpr std::size_t FrameOverhead = 7;
/// Longest payload that is accepted from a server.
inline constexpr std::size_t MaxFramePayload = 0x400000;

/// The header of a frame's payload, but for the body's length.
struct FrameFields {
    std::uint32_t sequence = 0;
    std::uint32_t source = 0;
    std::int32_t destination = ServerAddrId;
    std::uint8_t command = 0;
    std::uint8_t type = FrameRequest;
};

/// The whole frame as it travels. `key` is the frame key for AES and PEM text for RSA; any encryption but these two is
/// plain. Empty when the payload can't be encrypted.
std::string buildFrame(const FrameFields& fields, const std::string& body, int encryption, const std::string& key);

/// From a decrypted payload, which must have at least the header's size.
FrameFields readFrameFields(std::string_view payload);
/// Big-endian, from bytes that must be there.
std::uint32_t readFrameInt(std::string_view bytes, std::size_t offset);

/// FF combined by exclusive-or with each byte.
std::uint8_t frameCheckByte(const char* bytes, std::size_t count);
