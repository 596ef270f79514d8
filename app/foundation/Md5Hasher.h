#pragma once

#include <array>
#include <cstdint>
#include <string>

/// The MD5 digest of RFC 1321, for the protocol's fields that ask for it. No protection against forgery.
class Md5Hasher {
public:
    /// Digests the whole text and finishes.
    explicit Md5Hasher(const std::string& text);

    void feed(const char* data, unsigned length);
    void finish();

    /// 32 lower-case hex digits; empty before the end.
    std::string toHex() const;

private:
    void compress(const unsigned char* block);

    bool m_finished = false;
    std::array<unsigned char, 64> m_buffer{};
    std::uint64_t m_bitCount = 0;
    std::array<std::uint32_t, 4> m_state{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
    std::array<unsigned char, 16> m_digest{};
};

std::string md5Hex(const std::string& text);
