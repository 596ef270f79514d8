#pragma once

#include <cstdint>
#include <optional>
#include <vector>

namespace engine {

/// Encodes RGB pixels as JPEG of the highest quality.
class JpegWriter {
public:
    static std::optional<std::vector<std::uint8_t>> write(const std::uint8_t* pixels, int width, int height);
};

} // namespace engine
