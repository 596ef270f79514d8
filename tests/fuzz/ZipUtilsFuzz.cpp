#include "engine/core/ZipUtils.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>

using engine::ZipUtils;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto length = static_cast<ssize_t>(size);
    unsigned char* out = nullptr;
    const ssize_t inflated = ZipUtils::inflateMemoryWithHint(data, length, &out, 64);
    if (inflated < 0 || (!out && inflated != 0))
        std::abort();
    std::free(out);

    const int unpacked = ZipUtils::inflateCCZBuffer(data, length, &out);
    if (unpacked < -1 || (out == nullptr) != (unpacked == -1))
        std::abort();
    std::free(out);
    return 0;
}
