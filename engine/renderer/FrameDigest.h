#pragma once

#include <cstddef>
#include <cstdint>

namespace engine {

/// Tells whether a frame draws the same picture as the one before, so that a screen at rest needn't be shown anew sixty
/// times a second. All that reaches the GL and can change is noted here, by whoever hands it over. Main thread only.
class FrameDigest {
public:
    /// GL names, counts and the like.
    static void note(std::uint64_t value);
    static void note(const void* data, std::size_t bytes);
    /// What isn't worth comparing: this frame counts as changed.
    static void noteChange();

    /// Ends the frame.
    static bool isSameAsLastFrame();
};

} // namespace engine
