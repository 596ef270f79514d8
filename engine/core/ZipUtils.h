#pragma once

#include <sys/types.h>

namespace engine {

/// Inflation of zlib and gzip data and of compressed texture files ("CCZ!"). Buffers that come out are from malloc and
/// belong to the caller. Nothing inflates to more than 256 MiB. Any thread.
class ZipUtils {
public:
    static bool isGZipBuffer(const unsigned char* buffer, ssize_t length);
    static bool isCCZBuffer(const unsigned char* buffer, ssize_t length);

    /// Gives the inflated length, or 0 and a null buffer.
    static ssize_t inflateMemory(const unsigned char* in, ssize_t inLength, unsigned char** out);
    /// `outLengthHint` is the size of the first buffer, which is doubled as needed.
    static ssize_t inflateMemoryWithHint(const unsigned char* in, ssize_t inLength, unsigned char** out,
                                         ssize_t outLengthHint);

    /// Gives the length of the texture file within, or -1 and a null buffer. Enciphered files ("CCZp") are refused.
    static int inflateCCZBuffer(const unsigned char* buffer, ssize_t length, unsigned char** out);

private:
    /// Gives a result code of zlib. The buffer may be set after an error too.
    static int inflateStream(const unsigned char* in, ssize_t inLength, unsigned char** out, ssize_t* outLength,
                             ssize_t outLengthHint);
};

} // namespace engine
