#include "engine/renderer/FrameDigest.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

#include <utility>

namespace engine {

namespace {

/// Whole fields of moving sprites aren't worth the time.
constexpr std::size_t LARGEST_COMPARED = 256 * 1024;

std::uint64_t s_digest = 0;
std::uint64_t s_lastDigest = 0;
std::uint64_t s_changes = 0;

} // namespace

void FrameDigest::note(std::uint64_t value) {
    s_digest = (s_digest ^ value) * 0x9E3779B97F4A7C15; // odd, with its bits well spread
    s_digest ^= s_digest >> 32;
}

void FrameDigest::note(const void* data, std::size_t bytes) {
    if (bytes <= LARGEST_COMPARED)
        s_digest = XXH3_64bits_withSeed(data, bytes, s_digest);
    else
        noteChange();
}

void FrameDigest::noteChange() {
    note(++s_changes);
}

bool FrameDigest::isSameAsLastFrame() {
    const std::uint64_t digest = std::exchange(s_digest, 0);
    return digest == std::exchange(s_lastDigest, digest);
}

} // namespace engine
