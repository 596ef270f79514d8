#pragma once

#include <cstddef>
#include <cstdint>

namespace engine {

/// Multiplies the colours of RGBA pixels by their alpha: c * (a + 1) / 256.
void premultiplyRgba(std::uint8_t* pixels, std::size_t count);

/// Finds colours that `premultiplyRgba` turns into exactly these pixels again. Transparent pixels become black.
void unpremultiplyRgba(const std::uint8_t* pixels, std::uint8_t* straight, std::size_t count);

} // namespace engine
