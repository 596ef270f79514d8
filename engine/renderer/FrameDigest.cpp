#include "engine/renderer/FrameDigest.h"

#define XXH_INLINE_ALL
#include <xxhash.h>

namespace engine {

namespace {

/// Whole fields of moving sprites aren't worth the time.
constexpr std::size_t LARGEST_COMPARED = 256 * 1024;

std::uint64_t s_digest = 0;
std::uint64_t s_lastDigest = 0;
std::uint64_t s_changes = 0;
bool s_isUnchanged = false;
bool s_isRehearsed = false; // the frame that is being drawn, and it differed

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

bool FrameDigest::rehearse(const std::function<void()>& draw) {
    s_isRehearsal = true;
    draw();
    s_isRehearsal = false;
    s_isUnchanged = std::exchange(s_digest, 0) == s_lastDigest;
    s_isRehearsed = !s_isUnchanged;
    return s_isUnchanged;
}

void FrameDigest::endFrame() {
    const std::uint64_t digest = std::exchange(s_digest, 0);
    // A rehearsal that found a change has used up what can be noted only once, such as new pixels of a texture.
    const bool isKnownToDiffer = std::exchange(s_isRehearsed, false);
    s_isUnchanged = digest == std::exchange(s_lastDigest, digest) && !isKnownToDiffer;
}

bool FrameDigest::isUnchanged() {
    return s_isUnchanged;
}

} // namespace engine
