#pragma once

#include <cstddef>
#include <cstdint>

namespace engine {

/// The bytes of a picture's PVRTC blocks. Small pictures still have 2 x 2 blocks.
std::size_t pvrtcBytes(int width, int height, bool twoBitMode);

/// Decodes PVRTC blocks into width x height RGBA pixels. The sides are powers of two, and the caller has checked
/// the number of blocks. Any thread.
void decompressPvrtc(const std::uint8_t* blocks, int width, int height, std::uint8_t* pixels, bool twoBitMode);

} // namespace engine
