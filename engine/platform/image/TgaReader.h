#pragma once

#include "engine/platform/image/DecodedImage.h"

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

struct TgaInfo {
    enum class Status { OK = 0, SHORT_PIXELS = 2, COLOUR_MAPPED = 3, SHORT_HEADER_OR_NO_MEMORY = 4, OTHER_KIND = 5 };

    Status status = Status::SHORT_HEADER_OR_NO_MEMORY;
    std::uint8_t type = 0; ///< 2 true colour, 3 grey, 10 run-length true colour
    std::uint8_t pixelDepth = 0;
    std::int16_t width = 0;
    std::int16_t height = 0;
    PixelBuffer pixels; ///< bottom row first, whichever way the file stores them
};

/// Run-length files that end early are accepted; the missing pixels are 0.
TgaInfo loadTga(std::span<const std::uint8_t> data);

/// Reads TGA files into RGB5A1, RGB888, RGBA8888 or I8 pixels.
class TgaReader {
public:
    static std::optional<DecodedImage> read(std::span<const std::uint8_t> data);
};

} // namespace engine
