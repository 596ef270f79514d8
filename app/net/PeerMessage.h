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
    HELLO = 0,
    REGISTER = 1,   // role (1), address id (4), local port (2)
    REGISTERED = 2, // the target is the id given; public address (4) and port (2), cone NAT (1)
    CONNECT = 3,    // peer id (4)
    PUNCH = 4,      // the other side's address (4), port (2) and peer id (4)
    PUNCH_SENT = 6, // peer id (4)
    PEER_READY = 7, // as Punch
    REGISTER_AGAIN = 17,
    SEARCH_LOCALLY = 18, // as Punch, the address counts for nothing
    SIGN_OFF = 255,

    // Opening a path
    PUNCH_DATA = 5,
    REMOTE_READY = 8,
    PEER_FOUND = 9,   // peer id (4); its address is the datagram's
    PEER_FAILED = 16, // peer id (4)
    LOCAL_SEARCH = 19,
    PEER_GONE = 148, // peer id (4)

    // Streams, from the viewer but for the chunks
    DATA_REQUEST = 144,    // kind (4), cookie id (4)
    DATA_CHUNK = 145,      // cookie id (4), position (4), data
    ACKNOWLEDGE = 146,     // cookie id (4), position (4), number of chunks to send again (4)
    STOP = 147,            // cookie id (4)
    END_OF_TRANSFER = 149, // cookie id (4)
};

inline constexpr std::size_t PEER_HEADER_SIZE = 9;

/// Data bytes in a chunk. Only the last chunk of a stream may be shorter.
inline constexpr int PEER_CHUNK_SIZE = 1380;
/// Chunks that either end keeps.
inline constexpr int PEER_RING_SLOTS = 1000;
inline constexpr int PEER_RING_SIZE = PEER_CHUNK_SIZE * PEER_RING_SLOTS;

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
