#include "engine/platform/image/PremultipliedAlpha.h"

#include <algorithm>

namespace engine {

void premultiplyRgba(std::uint8_t* pixels, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) {
        std::uint8_t* pixel = pixels + 4 * i;
        const unsigned factor = pixel[3] + 1u;
        pixel[0] = static_cast<std::uint8_t>(pixel[0] * factor >> 8);
        pixel[1] = static_cast<std::uint8_t>(pixel[1] * factor >> 8);
        pixel[2] = static_cast<std::uint8_t>(pixel[2] * factor >> 8);
    }
}

void unpremultiplyRgba(const std::uint8_t* pixels, std::uint8_t* straight, std::size_t count) {
    for (std::size_t i = 0; i < 4 * count; i += 4) {
        const unsigned alpha = pixels[i + 3];
        for (std::size_t channel = 0; channel < 3; ++channel) {
            // Rounded up, because premultiplying rounds down.
            const unsigned colour = alpha == 0 ? 0 : (pixels[i + channel] * 255u + alpha - 1) / alpha;
            straight[i + channel] = static_cast<std::uint8_t>(std::min(colour, 255u));
        }
        straight[i + 3] = static_cast<std::uint8_t>(alpha);
    }
}

} // namespace engine
