#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace engine {

/// Encodes 8-bit pixels as PNG.
class PngWriter {
public:
    /// `channels` is 3 for RGB or 4 for straight, not premultiplied RGBA.
    static std::optional<std::vector<std::uint8_t>> write(const std::uint8_t* pixels, int width, int height,
                                                          int channels);
};

} // namespace engine
