#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// What clients tell each other and the rendezvous server by datagrams:
//
//   type (1) | sender's peer id (4) | target (4) | payload
//
// All numbers are big-endian. The target is a peer id, or 0 for the rendezvous server.

enum class PeerMessage : std::uint8_t {
    // With the rendezvous server
    Hello = 0,
    Register = 1,   // role (1), address id (4), local port (2)
    Registered = 2, // the target is the id given; public address (4) and port (2), cone NAT (1)
    Connect = 3,    // peer id (4)
    Punch = 4,      // the other side's address (4), port (2) and peer id (4)
    PunchSent = 6,  // peer id (4)
    PeerReady = 7,  // as Punch
    RegisterAgain = 17,
    SearchLocally = 18, // as Punch, the address counts for nothing
    SignOff = 255,

    // Opening a path
    PunchData = 5,
    RemoteReady = 8,
    PeerFound = 9,   // peer id (4); its address is the datagram's
    PeerFailed = 16, // peer id (4)
    LocalSearch = 19,
    PeerGone = 148, // peer id (4)

    // Streams, from the viewer but for the chunks
    DataRequest = 144,   // kind (4), cookie id (4)
    DataChunk = 145,     // cookie id (4), position (4), data
    Acknowledge = 146,   // cookie id (4), position (4), number of chunks to send again (4)
    Stop = 147,          // cookie id (4)
    EndOfTransfer = 149, // cookie id (4)
};

inline constexpr std::size_t PeerHeaderSize = 9;

/// Data bytes in a chunk. Only the last chunk of a stream may be shorter.
inline constexpr int PeerChunkSize = 1380;
/// Chunks that either end keeps.
inline constexpr int PeerRingSlots = 1000;
inline constexpr int PeerRingSize = PeerChunkSize * PeerRingSlots;

/// An IPv4 address and a port, in the machine's byte order.
struct PeerAddress {
    std::uint32_t host = 0;
    std::uint16_t port = 0;

    bool isKnown() const { return host != 0 && port != 0; }
};

/// Dotted text; 0 for a text that is no IPv4 address.
std::uint32_t parseIPv4(const std::string& text);
std::string formatIPv4(std::uint32_t host);

/// The number at that place, which must lie within the bytes.
std::uint16_t readUint16(std::string_view bytes, std::size_t offset);
std::int32_t readInt32(std::string_view bytes, std::size_t offset);

void writeInt32(char* target, std::int32_t value);

/// 32-bit numbers one after the other, as most payloads are.
template <typename... Numbers>
std::array<char, 4 * sizeof...(Numbers)> packInt32(Numbers... numbers) {
    std::array<char, 4 * sizeof...(Numbers)> bytes;
    char* target = bytes.data();
    ((writeInt32(target, numbers), target += 4), ...);
    return bytes;
}
