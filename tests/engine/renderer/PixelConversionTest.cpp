#include "engine/renderer/PixelConversion.h"

#include <cstring>

using namespace engine;
using Bytes = std::vector<std::uint8_t>;

namespace {

Bytes native(std::uint16_t value) {
    Bytes bytes(2);
    std::memcpy(bytes.data(), &value, 2);
    return bytes;
}

struct Conversion {
    PixelFormat from;
    Bytes pixel;
    PixelFormat to;
    Bytes expected;
};

const Bytes K_GREY{0x9C};
const Bytes K_GREY_ALPHA{0x9C, 0x7F};
const Bytes K_RGB{0xFF, 0x84, 0x10};
const Bytes K_RGBA{0xFF, 0x84, 0x10, 0x80};

const Conversion K_CONVERSIONS[] = {
    {PixelFormat::I8, K_GREY, PixelFormat::RGBA8888, {0x9C, 0x9C, 0x9C, 0xFF}},
    {PixelFormat::I8, K_GREY, PixelFormat::RGB888, {0x9C, 0x9C, 0x9C}},
    {PixelFormat::I8, K_GREY, PixelFormat::RGB565, native(0x9CF3)},
    {PixelFormat::I8, K_GREY, PixelFormat::AI88, {0x9C, 0xFF}},
    {PixelFormat::I8, K_GREY, PixelFormat::RGBA4444, native(0x999F)},
    {PixelFormat::I8, K_GREY, PixelFormat::RGB5A1, native(0x9CE7)},
    {PixelFormat::AI88, K_GREY_ALPHA, PixelFormat::RGBA8888, {0x9C, 0x9C, 0x9C, 0x7F}},
    {PixelFormat::AI88, K_GREY_ALPHA, PixelFormat::A8, {0x7F}},
    {PixelFormat::AI88, K_GREY_ALPHA, PixelFormat::I8, {0x9C}},
    {PixelFormat::AI88, K_GREY_ALPHA, PixelFormat::RGBA4444, native(0x9997)},
    {PixelFormat::AI88, K_GREY_ALPHA, PixelFormat::RGB5A1, native(0x9CE6)},
    {PixelFormat::RGB888, K_RGB, PixelFormat::RGBA8888, {0xFF, 0x84, 0x10, 0xFF}},
    {PixelFormat::RGB888, K_RGB, PixelFormat::RGB565, native(0xFC22)},
    {PixelFormat::RGB888, K_RGB, PixelFormat::I8, {0x9C}},
    {PixelFormat::RGB888, K_RGB, PixelFormat::AI88, {0x9C, 0xFF}},
    {PixelFormat::RGBA8888, K_RGBA, PixelFormat::RGB888, {0xFF, 0x84, 0x10}},
    {PixelFormat::RGBA8888, K_RGBA, PixelFormat::A8, {0x80}},
    {PixelFormat::RGBA8888, K_RGBA, PixelFormat::AI88, {0x9C, 0x80}},
    {PixelFormat::RGBA8888, K_RGBA, PixelFormat::RGBA4444, native(0xF818)},
    {PixelFormat::RGBA8888, K_RGBA, PixelFormat::RGB5A1, native(0xFC05)},
};

} // namespace

TEST(PixelConversionTest, PacksEveryWholePixel) {
    for (const Conversion& conversion : K_CONVERSIONS) {
        SCOPED_TRACE(testing::Message() << "from " << int(conversion.from) << " to " << int(conversion.to));
        Bytes two = conversion.pixel;
        two.insert(two.end(), conversion.pixel.begin(), conversion.pixel.end());
        Bytes expected = conversion.expected;
        expected.insert(expected.end(), conversion.expected.begin(), conversion.expected.end());
        if (conversion.pixel.size() > 1)
            two.push_back(0xEE); // of a third pixel that isn't whole

        const ConvertedPixels result = convertDataToFormat(two.data(), two.size(), conversion.from, conversion.to);
        EXPECT_EQ(result.format, conversion.to);
        EXPECT_EQ(Bytes(result.data, result.data + result.length), expected);
    }
}

TEST(PixelConversionTest, HandsBackWhatItCannotOrNeedNotConvert) {
    const std::pair<PixelFormat, PixelFormat> cases[] = {
        {PixelFormat::RGBA8888, PixelFormat::RGBA8888}, {PixelFormat::RGBA8888, PixelFormat::AUTO},
        {PixelFormat::RGBA8888, PixelFormat::BGRA8888}, {PixelFormat::RGBA8888, PixelFormat::PVRTC4},
        {PixelFormat::RGB888, PixelFormat::A8},         {PixelFormat::I8, PixelFormat::A8},
        {PixelFormat::RGB565, PixelFormat::RGBA8888},
    };
    for (const auto& [from, to] : cases) {
        const ConvertedPixels result = convertDataToFormat(K_RGBA.data(), K_RGBA.size(), from, to);
        EXPECT_EQ(result.format, from);
        EXPECT_EQ(result.data, K_RGBA.data());
        EXPECT_EQ(result.length, K_RGBA.size());
    }
}
