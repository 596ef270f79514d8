#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <optional>

namespace engine {

/// Owns decoded pixels. Pictures come from cameras and servers, so no buffer is ever made
/// from a header's numbers without passing `pixelBytes` or the limit below.
class PixelBuffer {
public:
    static constexpr std::int64_t K_MAX_SIDE = 16384;
    static constexpr std::size_t K_MAX_BYTES = std::size_t{256} << 20;

    /// The size of a picture in bytes, or nothing when a side is below 1 or the picture is too large.
    static std::optional<std::size_t> pixelBytes(std::int64_t width, std::int64_t height, int bytesPerPixel);

    PixelBuffer() = default;

    /// An empty buffer when `size` is 0 or over the limit, or when there is no memory.
    static PixelBuffer allocate(std::size_t size);
    static PixelBuffer allocateZeroed(std::size_t size);

    std::uint8_t* data() { return m_bytes.get(); }
    const std::uint8_t* data() const { return m_bytes.get(); }
    std::size_t size() const { return m_size; }
    explicit operator bool() const { return m_bytes != nullptr; }

private:
    struct Free {
        void operator()(void* bytes) const { std::free(bytes); }
    };

    PixelBuffer(void* bytes, std::size_t size);

    std::unique_ptr<std::uint8_t[], Free> m_bytes;
    std::size_t m_size = 0;
};

} // namespace engine
