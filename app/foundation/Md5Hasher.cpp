#include "app/foundation/Md5Hasher.h"

#include "app/foundation/StringHelpers.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

constexpr std::array<std::uint32_t, 64> SINE_TABLE = {
    0xd76aa478, 0xe8c7b756, 0x242070db, 0xc1bdceee, 0xf57c0faf, 0x4787c62a, 0xa8304613, 0xfd469501,
    0x698098d8, 0x8b44f7af, 0xffff5bb1, 0x895cd7be, 0x6b901122, 0xfd987193, 0xa679438e, 0x49b40821,
    0xf61e2562, 0xc040b340, 0x265e5a51, 0xe9b6c7aa, 0xd62f105d, 0x02441453, 0xd8a1e681, 0xe7d3fbc8,
    0x21e1cde6, 0xc33707d6, 0xf4d50d87, 0x455a14ed, 0xa9e3e905, 0xfcefa3f8, 0x676f02d9, 0x8d2a4c8a,
    0xfffa3942, 0x8771f681, 0x6d9d6122, 0xfde5380c, 0xa4beea44, 0x4bdecfa9, 0xf6bb4b60, 0xbebfbc70,
    0x289b7ec6, 0xeaa127fa, 0xd4ef3085, 0x04881d05, 0xd9d4d039, 0xe6db99e5, 0x1fa27cf8, 0xc4ac5665,
    0xf4292244, 0x432aff97, 0xab9423a7, 0xfc93a039, 0x655b59c3, 0x8f0ccc92, 0xffeff47d, 0x85845dd1,
    0x6fa87e4f, 0xfe2ce6e0, 0xa3014314, 0x4e0811a1, 0xf7537e82, 0xbd3af235, 0x2ad7d2bb, 0xeb86d391};

constexpr int SHIFTS[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

template <typename Integer>
void storeLittleEndian(Integer value, unsigned char* out) {
    for (std::size_t i = 0; i < sizeof value; ++i)
        out[i] = static_cast<unsigned char>(value >> (8 * i));
}

std::uint32_t loadLittleEndian(const unsigned char* in) {
    return in[0] | in[1] << 8 | in[2] << 16 | static_cast<std::uint32_t>(in[3]) << 24;
}

} // namespace

Md5Hasher::Md5Hasher(const std::string& text) {
    // feed() counts in 32 bits.
    constexpr std::size_t PIECE = 1u << 30;
    for (std::size_t at = 0; at < text.size(); at += PIECE)
        feed(text.data() + at, static_cast<unsigned>(std::min(PIECE, text.size() - at)));
    finish();
}

void Md5Hasher::feed(const char* data, unsigned length) {
    const auto* in = reinterpret_cast<const unsigned char*>(data);
    std::size_t filled = m_bitCount / 8 % m_buffer.size();
    m_bitCount += std::uint64_t{length} * 8;
    if (filled + length >= m_buffer.size() && filled > 0) {
        const std::size_t missing = m_buffer.size() - filled;
        std::memcpy(m_buffer.data() + filled, in, missing);
        compress(m_buffer.data());
        in += missing;
        length -= static_cast<unsigned>(missing);
        filled = 0;
    }
    for (; length >= m_buffer.size(); in += m_buffer.size(), length -= static_cast<unsigned>(m_buffer.size()))
        compress(in);
    std::copy_n(in, length, m_buffer.data() + filled);
}

void Md5Hasher::finish() {
    if (m_finished)
        return;
    constexpr char PADDING[64] = {'\x80'};
    char length[8];
    storeLittleEndian(m_bitCount, reinterpret_cast<unsigned char*>(length));
    const unsigned filled = m_bitCount / 8 % m_buffer.size();
    feed(PADDING, (filled < 56 ? 56 : 120) - filled);
    feed(length, sizeof length);
    for (std::size_t i = 0; i < m_state.size(); ++i)
        storeLittleEndian(m_state[i], m_digest.data() + 4 * i);
    m_buffer.fill(0);
    m_bitCount = 0;
    m_finished = true;
}

std::string Md5Hasher::toHex() const {
    return m_finished ? bytesToHex(std::string(m_digest.begin(), m_digest.end())) : std::string();
}

void Md5Hasher::compress(const unsigned char* block) {
    std::array<std::uint32_t, 16> words;
    for (std::size_t i = 0; i < words.size(); ++i)
        words[i] = loadLittleEndian(block + 4 * i);

    auto [a, b, c, d] = m_state;
    for (unsigned step = 0; step < 64; ++step) {
        std::uint32_t mix;
        unsigned word;
        switch (step / 16) {
        case 0:
            mix = (b & c) | (~b & d);
            word = step;
            break;
        case 1:
            mix = (b & d) | (c & ~d);
            word = 5 * step + 1;
            break;
        case 2:
            mix = b ^ c ^ d;
            word = 3 * step + 5;
            break;
        default:
            mix = c ^ (b | ~d);
            word = 7 * step;
            break;
        }
        const std::uint32_t sum = a + mix + words[word % 16] + SINE_TABLE[step];
        a = d;
        d = c;
        c = b;
        b += std::rotl(sum, SHIFTS[step / 16][step % 4]);
    }
    m_state[0] += a;
    m_state[1] += b;
    m_state[2] += c;
    m_state[3] += d;
}

std::string md5Hex(const std::string& text) {
    return Md5Hasher(text).toHex();
}
