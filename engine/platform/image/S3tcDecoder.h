#pragma once

#include <cstdint>

namespace engine {

enum class S3tcKind { DXT1 = 1, DXT3 = 3, DXT5 = 5 };

/// Decodes S3TC blocks into width x height RGBA pixels. The caller has checked the number of blocks.
/// Only whole 4 x 4 blocks are written, so the buffer is cleared beforehand. Any thread.
void decodeS3tc(const std::uint8_t* blocks, std::uint32_t* pixels, int width, int height, S3tcKind kind);

} // namespace engine
