#pragma once

#include <cstdint>

namespace engine {

// Numbers in file headers, at any alignment.

inline std::uint16_t readLittle16(const std::uint8_t* bytes) {
    return static_cast<std::uint16_t>(bytes[0] | bytes[1] << 8);
}
inline std::uint32_t readLittle32(const std::uint8_t* bytes) {
    return readLittle16(bytes) | static_cast<std::uint32_t>(readLittle16(bytes + 2)) << 16;
}
inline std::uint64_t readLittle64(const std::uint8_t* bytes) {
    return readLittle32(bytes) | static_cast<std::uint64_t>(readLittle32(bytes + 4)) << 32;
}
inline std::uint16_t readBig16(const std::uint8_t* bytes) {
    return static_cast<std::uint16_t>(bytes[0] << 8 | bytes[1]);
}
inline std::uint32_t readBig32(const std::uint8_t* bytes) {
    return static_cast<std::uint32_t>(readBig16(bytes)) << 16 | readBig16(bytes + 2);
}

} // namespace engine
