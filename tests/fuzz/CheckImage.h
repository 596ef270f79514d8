#pragma once

#include "engine/platform/image/DecodedImage.h"

#include <cstdlib>
#include <optional>

/// Stops the fuzzer when a picture announces more than it holds; the texture code trusts these numbers.
inline void checkImage(const std::optional<engine::DecodedImage>& image) {
    if (!image)
        return;
    const std::uint8_t* const begin = image->pixels.data();
    const std::uint8_t* const end = begin + image->pixels.size();
    if (image->width < 1 || image->height < 1 || image->dataLength < 1 || image->dataLength > image->pixels.size())
        std::abort();
    for (int i = 0; i < image->mipmapCount; ++i) {
        const engine::MipmapInfo& level = image->mipmaps[static_cast<std::size_t>(i)];
        if (level.length < 0 || level.address < begin || level.address > end || end - level.address < level.length)
            std::abort();
    }
}
