#include "engine/core/Base64.h"

#include <array>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <limits>

namespace engine {

namespace {

constexpr char ALPHABET[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<std::int8_t, 256> VALUES_BY_CHARACTER = [] {
    std::array<std::int8_t, 256> values{};
    values.fill(-1);
    for (int i = 0; i < 64; ++i)
        values[static_cast<unsigned char>(ALPHABET[i])] = static_cast<std::int8_t>(i);
    return values;
}();

} // namespace

int base64Encode(const unsigned char* in, unsigned int inLength, char** out) {
    const std::size_t length = (static_cast<std::size_t>(inLength) + 2) / 3 * 4;
    *out = length <= std::numeric_limits<int>::max() ? static_cast<char*>(std::malloc(length + 1)) : nullptr;
    if (!*out)
        return 0;
    base64EncodeInto(in, inLength, *out);
    return static_cast<int>(length);
}

std::string base64Encode(std::string_view bytes) {
    std::string base64((bytes.size() + 2) / 3 * 4, '\0'); // the ending zero falls on the string's own
    base64EncodeInto(reinterpret_cast<const unsigned char*>(bytes.data()), static_cast<unsigned int>(bytes.size()),
                     base64.data());
    return base64;
}

int base64Decode(const unsigned char* in, unsigned int inLength, unsigned char** out) {
    const std::size_t capacity = static_cast<std::size_t>(inLength) * 3 / 4 + 1;
    *out = capacity <= std::numeric_limits<int>::max() ? static_cast<unsigned char*>(std::malloc(capacity)) : nullptr;
    if (!*out)
        return 0;
    unsigned int length = 0;
    if (base64DecodeInto(in, inLength, *out, &length) != 0) {
        std::printf("Base64Utils: error decoding");
        std::free(*out);
        *out = nullptr;
        return 0;
    }
    return static_cast<int>(length);
}

void base64EncodeInto(const unsigned char* in, unsigned int inLength, char* out) {
    for (; inLength > 0; in += 3) {
        const unsigned int count = inLength < 3 ? inLength : 3;
        const std::uint32_t group = in[0] << 16 | (count > 1 ? in[1] << 8 : 0) | (count > 2 ? in[2] : 0);
        *out++ = ALPHABET[group >> 18];
        *out++ = ALPHABET[group >> 12 & 63];
        *out++ = count > 1 ? ALPHABET[group >> 6 & 63] : '=';
        *out++ = count > 2 ? ALPHABET[group & 63] : '=';
        inLength -= count;
    }
    *out = '\0';
}

int base64DecodeInto(const unsigned char* in, unsigned int inLength, unsigned char* out, unsigned int* outLength) {
    unsigned char* const begin = out;
    std::uint32_t group = 0;
    int pending = 0;
    const unsigned char* const end = in + inLength;
    for (; in != end && *in != '='; ++in) {
        const int value = VALUES_BY_CHARACTER[*in];
        if (value < 0)
            continue;
        group = group << 6 | static_cast<std::uint32_t>(value);
        if (++pending == 4) {
            *out++ = static_cast<unsigned char>(group >> 16);
            *out++ = static_cast<unsigned char>(group >> 8);
            *out++ = static_cast<unsigned char>(group);
            pending = 0;
        }
    }

    int result = 0;
    if (in != end) { // only a '=' completes a short group
        if (pending == 1) {
            std::fputs("base64Decode: encoding incomplete: at least 2 bits missing", stderr);
            result = 1;
        } else if (pending == 2) {
            *out++ = static_cast<unsigned char>(group >> 4);
        } else if (pending == 3) {
            *out++ = static_cast<unsigned char>(group >> 10);
            *out++ = static_cast<unsigned char>(group >> 2);
        }
    }
    *outLength = static_cast<unsigned int>(out - begin);
    return result;
}

} // namespace engine
