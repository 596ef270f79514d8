#include "engine/core/ZipUtils.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <limits>
#include <zlib.h>

namespace engine {

namespace {

constexpr ssize_t MAXIMUM_INFLATED_LENGTH = 256 * 1024 * 1024;
constexpr ssize_t FIRST_BUFFER_LENGTH = 256 * 1024;
constexpr ssize_t CCZ_HEADER_LENGTH = 16;

std::uint32_t readBigEndian(const unsigned char* bytes, int count) {
    std::uint32_t value = 0;
    for (int i = 0; i < count; ++i)
        value = value << 8 | bytes[i];
    return value;
}

} // namespace

bool ZipUtils::isGZipBuffer(const unsigned char* buffer, ssize_t length) {
    return length >= 2 && buffer[0] == 0x1F && buffer[1] == 0x8B;
}

bool ZipUtils::isCCZBuffer(const unsigned char* buffer, ssize_t length) {
    return length >= CCZ_HEADER_LENGTH && buffer[0] == 'C' && buffer[1] == 'C' && buffer[2] == 'Z' &&
           (buffer[3] == '!' || buffer[3] == 'p');
}

ssize_t ZipUtils::inflateMemory(const unsigned char* in, ssize_t inLength, unsigned char** out) {
    return inflateMemoryWithHint(in, inLength, out, FIRST_BUFFER_LENGTH);
}

ssize_t ZipUtils::inflateMemoryWithHint(const unsigned char* in, ssize_t inLength, unsigned char** out,
                                        ssize_t outLengthHint) {
    ssize_t outLength = 0;
    if (inflateStream(in, inLength, out, &outLength, outLengthHint) != Z_OK) {
        std::free(*out);
        *out = nullptr;
        return 0;
    }
    return outLength;
}

int ZipUtils::inflateStream(const unsigned char* in, ssize_t inLength, unsigned char** out, ssize_t* outLength,
                            ssize_t outLengthHint) {
    ssize_t capacity = std::clamp<ssize_t>(outLengthHint, 1, MAXIMUM_INFLATED_LENGTH);
    *out = static_cast<unsigned char*>(std::malloc(capacity));
    if (!*out)
        return Z_MEM_ERROR;

    z_stream stream = {};
    stream.next_in = const_cast<unsigned char*>(in); // zlib only reads it
    stream.avail_in = static_cast<uInt>(std::clamp<ssize_t>(inLength, 0, std::numeric_limits<uInt>::max()));
    stream.next_out = *out;
    stream.avail_out = static_cast<uInt>(capacity);
    constexpr int DETECT_ZLIB_OR_GZIP = 32;
    if (const int result = inflateInit2(&stream, MAX_WBITS + DETECT_ZLIB_OR_GZIP); result != Z_OK)
        return result;

    int result = inflate(&stream, Z_NO_FLUSH);
    while (result == Z_OK && stream.avail_out == 0) {
        const ssize_t larger = std::min(capacity * 2, MAXIMUM_INFLATED_LENGTH);
        auto* grown = larger > capacity ? static_cast<unsigned char*>(std::realloc(*out, larger)) : nullptr;
        if (!grown) {
            result = Z_MEM_ERROR;
            break;
        }
        *out = grown;
        stream.next_out = grown + capacity;
        stream.avail_out = static_cast<uInt>(larger - capacity);
        capacity = larger;
        result = inflate(&stream, Z_NO_FLUSH);
    }
    *outLength = capacity - stream.avail_out;
    inflateEnd(&stream);

    switch (result) {
    case Z_STREAM_END:
        return Z_OK;
    case Z_OK: // room was left: the input ended too early
        return Z_BUF_ERROR;
    case Z_NEED_DICT:
        return Z_DATA_ERROR;
    default:
        return result;
    }
}

int ZipUtils::inflateCCZBuffer(const unsigned char* buffer, ssize_t length, unsigned char** out) {
    *out = nullptr;
    // Big-endian header: "CCZ!", compression type (0 is zlib), version, 4 bytes reserved, inflated length.
    if (!isCCZBuffer(buffer, length) || buffer[3] != '!' || readBigEndian(buffer + 4, 2) != 0 ||
        readBigEndian(buffer + 6, 2) > 2)
        return -1;
    const std::uint32_t announced = readBigEndian(buffer + 12, 4);
    if (announced > MAXIMUM_INFLATED_LENGTH)
        return -1;
    auto* inflated = static_cast<unsigned char*>(std::malloc(std::max<std::size_t>(announced, 1)));
    if (!inflated)
        return -1;
    uLongf inflatedLength = announced;
    if (uncompress(inflated, &inflatedLength, buffer + CCZ_HEADER_LENGTH, length - CCZ_HEADER_LENGTH) != Z_OK) {
        std::free(inflated);
        return -1;
    }
    *out = inflated;
    return static_cast<int>(inflatedLength);
}

} // namespace engine
