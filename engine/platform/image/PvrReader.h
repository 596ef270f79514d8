#pragma once

#include "engine/platform/image/DecodedImage.h"
#include "engine/platform/image/TextureSupport.h"

#include <cstdint>
#include <optional>
#include <span>

namespace engine {

/// Reads PVR files of versions 2 and 3, which hold plain pixels, PVRTC or ETC1 in up to 16 levels. What the GPU can't
/// take compressed becomes RGBA8888 (PVRTC) or RGB888 (ETC1).
class PvrReader {
public:
    /// Files of version 2 don't say whether their colours are premultiplied: the caller does.
    static std::optional<DecodedImage> read(std::span<const std::uint8_t> data, const TextureSupport& support,
                                            bool version2Premultiplied);
};

} // namespace engine
