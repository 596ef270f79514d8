#pragma once

#include <cstdint>

namespace engine {

struct Color4F;

struct Color3B {
    std::uint8_t r = 0;
    std::uint8_t g = 0;
    std::uint8_t b = 0;

    static const Color3B WHITE, YELLOW, GREEN, BLUE, RED, MAGENTA, BLACK, ORANGE, GRAY;

    constexpr Color3B() = default;
    constexpr Color3B(std::uint8_t r, std::uint8_t g, std::uint8_t b) : r(r), g(g), b(b) {}

    constexpr bool operator==(const Color3B& other) const = default;
};

/// Made without arguments it is fully transparent.
struct Color4B {
    std::uint8_t r = 0;
    std::uint8_t g = 0;
    std::uint8_t b = 0;
    std::uint8_t a = 0;

    static const Color4B WHITE, YELLOW, GREEN, BLUE, RED, MAGENTA, BLACK, ORANGE, GRAY;

    constexpr Color4B() = default;
    constexpr Color4B(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a) : r(r), g(g), b(b), a(a) {}
    /// An opaque colour.
    constexpr Color4B(const Color3B& color) : r(color.r), g(color.g), b(color.b), a(255) {}
    /// Channels are cut to whole bytes, not rounded (0.5 gives 127); those outside 0 to 1 are limited.
    Color4B(const Color4F& color);

    constexpr bool operator==(const Color4B& other) const = default;
    /// Compares as the conversion does: in whole bytes.
    bool operator==(const Color4F& color) const;
};

/// Channels from 0 to 1; made without arguments it is fully transparent.
struct Color4F {
    float r = 0;
    float g = 0;
    float b = 0;
    float a = 0;

    static const Color4F WHITE, YELLOW, GREEN, BLUE, RED, MAGENTA, BLACK, ORANGE, GRAY;

    constexpr Color4F() = default;
    constexpr Color4F(float r, float g, float b, float a) : r(r), g(g), b(b), a(a) {}

    constexpr bool operator==(const Color4F& other) const = default;
    /// Exact, unlike the comparison the other way round: equal when each channel is its byte divided by 255.
    bool operator==(const Color4B& color) const;
};

inline constexpr Color3B Color3B::WHITE{255, 255, 255};
inline constexpr Color3B Color3B::YELLOW{255, 255, 0};
inline constexpr Color3B Color3B::GREEN{0, 255, 0};
inline constexpr Color3B Color3B::BLUE{0, 0, 255};
inline constexpr Color3B Color3B::RED{255, 0, 0};
inline constexpr Color3B Color3B::MAGENTA{255, 0, 255};
inline constexpr Color3B Color3B::BLACK{0, 0, 0};
inline constexpr Color3B Color3B::ORANGE{255, 127, 0};
inline constexpr Color3B Color3B::GRAY{166, 166, 166};

inline constexpr Color4B Color4B::WHITE{Color3B::WHITE};
inline constexpr Color4B Color4B::YELLOW{Color3B::YELLOW};
inline constexpr Color4B Color4B::GREEN{Color3B::GREEN};
inline constexpr Color4B Color4B::BLUE{Color3B::BLUE};
inline constexpr Color4B Color4B::RED{Color3B::RED};
inline constexpr Color4B Color4B::MAGENTA{Color3B::MAGENTA};
inline constexpr Color4B Color4B::BLACK{Color3B::BLACK};
inline constexpr Color4B Color4B::ORANGE{Color3B::ORANGE};
inline constexpr Color4B Color4B::GRAY{Color3B::GRAY};

// Orange and gray are not the byte colours divided by 255.
inline constexpr Color4F Color4F::WHITE{1, 1, 1, 1};
inline constexpr Color4F Color4F::YELLOW{1, 1, 0, 1};
inline constexpr Color4F Color4F::GREEN{0, 1, 0, 1};
inline constexpr Color4F Color4F::BLUE{0, 0, 1, 1};
inline constexpr Color4F Color4F::RED{1, 0, 0, 1};
inline constexpr Color4F Color4F::MAGENTA{1, 0, 1, 1};
inline constexpr Color4F Color4F::BLACK{0, 0, 0, 1};
inline constexpr Color4F Color4F::ORANGE{1, 0.5f, 0, 1};
inline constexpr Color4F Color4F::GRAY{0.65f, 0.65f, 0.65f, 1};

} // namespace engine
