#include "engine/platform/image/PixelBuffer.h"

namespace engine {

std::optional<std::size_t> PixelBuffer::pixelBytes(std::int64_t width, std::int64_t height, int bytesPerPixel) {
    if (width < 1 || height < 1 || width > K_MAX_SIDE || height > K_MAX_SIDE)
        return std::nullopt;
    const auto bytes = static_cast<std::size_t>(width * height * bytesPerPixel);
    if (bytes > K_MAX_BYTES)
        return std::nullopt;
    return bytes;
}

PixelBuffer PixelBuffer::allocate(std::size_t size) {
    return size == 0 || size > K_MAX_BYTES ? PixelBuffer() : PixelBuffer(std::malloc(size), size);
}

PixelBuffer PixelBuffer::allocateZeroed(std::size_t size) {
    return size == 0 || size > K_MAX_BYTES ? PixelBuffer() : PixelBuffer(std::calloc(size, 1), size);
}

PixelBuffer::PixelBuffer(void* bytes, std::size_t size)
    : m_bytes(static_cast<std::uint8_t*>(bytes)),
      m_size(bytes ? size : 0) {}

} // namespace engine
