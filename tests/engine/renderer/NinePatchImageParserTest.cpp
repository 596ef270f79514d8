#include "engine/renderer/NinePatchImageParser.h"

#include "engine/core/RefPtr.h"
#include "engine/platform/Image.h"
#include "tests/support/TemporaryHome.h"
#include "tests/support/WritePng.h"

using namespace engine;

namespace {

constexpr unsigned K_SIDE = 20;

struct Span {
    unsigned begin, end;
};

/// A black picture whose markers are opaque.
RefPtr<Image> markedImage(const TemporaryHome& home, unsigned format, Span horizontal, Span vertical) {
    const unsigned bytes = PNG_IMAGE_SAMPLE_CHANNELS(format);
    std::vector<std::uint8_t> pixels(K_SIDE * K_SIDE * bytes);
    for (unsigned x = horizontal.begin; x < horizontal.end; ++x)
        pixels[(x + 1) * bytes - 1] = 255;
    for (unsigned y = vertical.begin; y < vertical.end; ++y)
        pixels[(y * K_SIDE + 1) * bytes - 1] = 255;
    const std::string path = home.path() + "marked.png";
    auto image = makeRef<Image>();
    EXPECT_TRUE(writePng(path, format, K_SIDE, K_SIDE, pixels) && image->initWithFullPath(path));
    return image;
}

Rect insets(const Image* image) {
    return NinePatchImageParser(image, Rect(0, 0, K_SIDE, K_SIDE), false).parseCapInset();
}

} // namespace

TEST(NinePatchImageParserTest, ReadsTheMarkedSpans) {
    const TemporaryHome home;
    const struct {
        Span horizontal, vertical;
        Rect expected;
    } cases[] = {
        {{5, 15}, {3, 17}, Rect(5, 3, 10, 14)},
        {{0, 0}, {3, 17}, Rect(0, 3, 0, 14)},
        {{5, 20}, {3, 17}, Rect(5, 3, -5, 14)}, // a span must end within the picture
    };
    for (const auto& test : cases) {
        for (const unsigned format : {unsigned{PNG_FORMAT_RGBA}, unsigned{PNG_FORMAT_GA}}) {
            SCOPED_TRACE(testing::Message()
                         << test.horizontal.begin << " to " << test.horizontal.end << ", " << format);
            EXPECT_EQ(insets(markedImage(home, format, test.horizontal, test.vertical).get()), test.expected);
        }
    }
}

TEST(NinePatchImageParserTest, FindsNoMarkersWithoutAlpha) {
    const TemporaryHome home;
    for (const unsigned format : {unsigned{PNG_FORMAT_RGB}, unsigned{PNG_FORMAT_GRAY}})
        EXPECT_EQ(insets(markedImage(home, format, {5, 15}, {3, 17}).get()), Rect());
}

TEST(NinePatchImageParserTest, KnowsItsFilesByName) {
    EXPECT_TRUE(NinePatchImageParser::isNinePatchImage("button.9.png"));
    for (const char* other : {"button.9.PNG", ".9.png", "a.png", "button.9.png.bak"})
        EXPECT_FALSE(NinePatchImageParser::isNinePatchImage(other)) << other;
}
