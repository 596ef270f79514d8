#include "engine/renderer/PixelConversion.h"

#include <array>
#include <cstring>
#include <type_traits>

namespace engine {
namespace {

struct Pixel {
    unsigned r, g, b, a;

    std::uint8_t grey() const { return static_cast<std::uint8_t>((299 * r + 587 * g + 114 * b + 500) / 1000); }
};

template <std::size_t Size>
using Bytes = std::array<std::uint8_t, Size>;

template <typename... Channels>
Bytes<sizeof...(Channels)> bytes(Channels... channels) {
    return {static_cast<std::uint8_t>(channels)...};
}

Pixel read(const Bytes<1>& in) {
    return {in[0], in[0], in[0], 255};
}
Pixel read(const Bytes<2>& in) {
    return {in[0], in[0], in[0], in[1]};
}
Pixel read(const Bytes<3>& in) {
    return {in[0], in[1], in[2], 255};
}
Pixel read(const Bytes<4>& in) {
    return {in[0], in[1], in[2], in[3]};
}

template <typename Source, typename Pack>
ConvertedPixels convert(const std::uint8_t* data, std::size_t length, PixelFormat format, Pack pack) {
    using Target = std::invoke_result_t<Pack, Pixel>;
    const std::size_t count = length / sizeof(Source);
    std::unique_ptr<std::uint8_t[]> buffer(new std::uint8_t[count * sizeof(Target)]);
    for (std::size_t i = 0; i < count; ++i) {
        Source in;
        std::memcpy(&in, data + i * sizeof(Source), sizeof(Source));
        const Target out = pack(read(in));
        std::memcpy(buffer.get() + i * sizeof(Target), &out, sizeof(Target));
    }
    const std::uint8_t* converted = buffer.get();
    return {format, converted, count * sizeof(Target), std::move(buffer)};
}

/// `Source` holds the bytes of one pixel.
template <typename Source>
ConvertedPixels convertFrom(const std::uint8_t* data, std::size_t length, PixelFormat originFormat,
                            PixelFormat format) {
    constexpr bool HAS_ALPHA = std::tuple_size_v<Source> % 2 == 0;
    const auto to = [&](auto pack) { return convert<Source>(data, length, format, pack); };
    switch (format) {
    case PixelFormat::RGBA8888:
        return to([](Pixel p) { return bytes(p.r, p.g, p.b, p.a); });
    case PixelFormat::RGB888:
        return to([](Pixel p) { return bytes(p.r, p.g, p.b); });
    case PixelFormat::RGB565:
        return to([](Pixel p) { return static_cast<std::uint16_t>(p.r >> 3 << 11 | p.g >> 2 << 5 | p.b >> 3); });
    case PixelFormat::RGBA4444:
        return to([](Pixel p) {
            return static_cast<std::uint16_t>(p.r >> 4 << 12 | p.g >> 4 << 8 | p.b >> 4 << 4 | p.a >> 4);
        });
    case PixelFormat::RGB5A1:
        return to([](Pixel p) {
            return static_cast<std::uint16_t>(p.r >> 3 << 11 | p.g >> 3 << 6 | p.b >> 3 << 1 | p.a >> 7);
        });
    case PixelFormat::I8:
        return to([](Pixel p) { return bytes(p.grey()); });
    case PixelFormat::AI88:
        return to([](Pixel p) { return bytes(p.grey(), p.a); });
    case PixelFormat::A8:
        if constexpr (HAS_ALPHA)
            return to([](Pixel p) { return bytes(p.a); });
        break;
    default:
        break;
    }
    return {originFormat, data, length, nullptr};
}

} // namespace

ConvertedPixels convertDataToFormat(const std::uint8_t* data, std::size_t length, PixelFormat originFormat,
                                    PixelFormat format) {
    if (format != originFormat) {
        switch (originFormat) {
        case PixelFormat::I8:
            return convertFrom<Bytes<1>>(data, length, originFormat, format);
        case PixelFormat::AI88:
            return convertFrom<Bytes<2>>(data, length, originFormat, format);
        case PixelFormat::RGB888:
            return convertFrom<Bytes<3>>(data, length, originFormat, format);
        case PixelFormat::RGBA8888:
            return convertFrom<Bytes<4>>(data, length, originFormat, format);
        default:
            break;
        }
    }
    return {originFormat, data, length, nullptr};
}

} // namespace engine
