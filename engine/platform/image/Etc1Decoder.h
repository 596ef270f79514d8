#pragma once

#include <cstddef>
#include <cstdint>

namespace engine {

inline constexpr std::size_t K_PKM_HEADER_BYTES = 16;

// The first 16 bytes of a PKM file.
bool isValidPkmHeader(const std::uint8_t* header);
std::uint16_t pkmWidth(const std::uint8_t* header);
std::uint16_t pkmHeight(const std::uint8_t* header);

/// The bytes that a picture's ETC1 blocks take.
std::size_t etc1Bytes(int width, int height);

/// Decodes ETC1 blocks into RGB pixels of 3 bytes or RGB565 pixels of 2; `stride` is a row's length in bytes.
/// The caller has checked the number of blocks. Returns 0, or -1 for another pixel size. Any thread.
int decodeEtc1Image(const std::uint8_t* blocks, std::uint8_t* pixels, std::uint32_t width, std::uint32_t height,
                    std::uint32_t bytesPerPixel, std::uint32_t stride);

} // namespace engine
