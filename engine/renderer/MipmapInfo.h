#pragma once

#include <cstdint>

namespace engine {

/// One mipmap level on its way into a texture. The bytes belong to the image or buffer it was taken from.
struct MipmapInfo {
    const std::uint8_t* address = nullptr;
    int length = 0; ///< bytes
};

} // namespace engine
