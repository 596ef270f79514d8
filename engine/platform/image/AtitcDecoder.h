#pragma once

#include <cstdint>

namespace engine {

enum class AtitcKind { RGB = 1, EXPLICIT_ALPHA = 3, INTERPOLATED_ALPHA = 5 };

/// Decodes ATC blocks; the same rules hold as for `decodeS3tc`.
void decodeAtitc(const std::uint8_t* blocks, std::uint32_t* pixels, int width, int height, AtitcKind kind);

} // namespace engine
