#include "engine/platform/Device.h"

#include "engine/core/Director.h"
#include "engine/core/EventAcceleration.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerAcceleration.h"
#include "engine/platform/AccelerometerDispatcher.h"
#include "engine/platform/DeviceHost.h"
#include "engine/renderer/FontDefinition.h"

#include <cstdlib>
#include <gmock/gmock.h>
#include <png.h>

using namespace engine;

namespace {

class FakeHost : public DeviceHost {
public:
    int getScreenScale() const override { return scale; }
    bool isTablet() const override { return tablet; }
    InterfaceOrientation getInterfaceOrientation() const override { return orientation; }
    void setKeepScreenOn(bool keepOn) override { keepsScreenOn = keepOn; }

    int scale = 1;
    bool tablet = false;
    InterfaceOrientation orientation = InterfaceOrientation::PORTRAIT;
    bool keepsScreenOn = false;
};

/// A drawn text with the questions that tests ask about it.
struct Picture {
    int width = -1;
    int height = -1;
    bool premultiplied = false;
    Data pixels; // last, for drawing it sets the others

    Picture(const char* text, const FontDefinition& definition,
            Device::TextAlign alignment = Device::TextAlign::TOP_LEFT)
        : pixels(Device::renderTextToBitmap(text, definition, alignment, width, height, premultiplied)) {}

    const std::uint8_t* at(int x, int y) const { return pixels.getBytes() + 4 * (y * width + x); }
    bool isColumnEmpty(int x) const {
        for (int y = 0; y < height; ++y)
            if (at(x, y)[3] != 0)
                return false;
        return true;
    }
    bool isRowEmpty(int y) const {
        for (int x = 0; x < width; ++x)
            if (at(x, y)[3] != 0)
                return false;
        return true;
    }
    int left() const {
        return firstInked(width, [this](int x) { return isColumnEmpty(x); });
    }
    int right() const {
        return width - 1 - firstInked(width, [this](int x) { return isColumnEmpty(width - 1 - x); });
    }
    int top() const {
        return firstInked(height, [this](int y) { return isRowEmpty(y); });
    }
    int bottom() const {
        return height - 1 - firstInked(height, [this](int y) { return isRowEmpty(height - 1 - y); });
    }

    /// For a look at it: set BRINDLEMAR_TEST_PICTURES to a directory.
    void save(const std::string& name) const {
        const char* directory = std::getenv("BRINDLEMAR_TEST_PICTURES");
        if (!directory)
            return;
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        image.format = PNG_FORMAT_RGBA;
        image.width = static_cast<png_uint_32>(width);
        image.height = static_cast<png_uint_32>(height);
        png_image_write_to_file(&image, (std::string(directory) + '/' + name + ".png").c_str(), 0, pixels.getBytes(), 0,
                                nullptr);
    }

private:
    static int firstInked(int count, const std::function<bool(int)>& isEmpty) {
        int i = 0;
        while (i < count && isEmpty(i))
            ++i;
        return i;
    }
};

FontDefinition font(int size, Size box = Size()) {
    FontDefinition definition;
    definition.fontName = "fonts/arial.ttf";
    definition.fontSize = size;
    definition.dimensions = box;
    definition.fillColor = Color3B::BLACK;
    return definition;
}

} // namespace

TEST(DeviceTest, AsksItsHost) {
    EXPECT_EQ(Device::getDotsPerInch(), 163);
    FakeHost host;
    host.scale = 2;
    Device::setHost(&host);
    EXPECT_EQ(Device::getDotsPerInch(), 326);
    host.scale = 3; // moved to another screen: distances keep their measure
    EXPECT_EQ(Device::getDotsPerInch(), 326);
    host.scale = 1;
    host.tablet = true;
    Device::setHost(&host);
    EXPECT_EQ(Device::getDotsPerInch(), 132);
    Device::setKeepScreenOn(true);
    EXPECT_TRUE(host.keepsScreenOn);
    Device::setHost(nullptr);
}

TEST(DeviceTest, TurnsAccelerationsWithTheInterface) {
    FakeHost host;
    Device::setHost(&host);
    std::vector<double> heard;
    const RefPtr<EventListenerAcceleration> listener =
        EventListenerAcceleration::create([&](Acceleration* acceleration, Event*) {
            heard = {acceleration->x, acceleration->y, acceleration->z, acceleration->timestamp};
        });
    Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(listener, 1);
    const struct {
        InterfaceOrientation orientation;
        double x, y;
    } cases[] = {
        {InterfaceOrientation::PORTRAIT, 0.1, -0.9},
        {InterfaceOrientation::PORTRAIT_UPSIDE_DOWN, 0.9, -0.1},
        {InterfaceOrientation::LANDSCAPE_RIGHT, 0.9, 0.1},
        {InterfaceOrientation::LANDSCAPE_LEFT, -0.9, -0.1},
    };
    for (const auto& test : cases) {
        host.orientation = test.orientation;
        AccelerometerDispatcher::getInstance().accelerometer({0.1, -0.9, 0.2, 7});
        EXPECT_THAT(heard, testing::ElementsAre(test.x, test.y, 0.2, 7)) << static_cast<int>(test.orientation);
    }
    Device::setHost(nullptr);
}

TEST(DeviceTest, SwitchesASensorThatComesLate) {
    struct : AccelerometerSource {
        void setEnabled(bool value) override { enabled = value; }
        void setInterval(double value) override { interval = value; }
        bool enabled = false;
        double interval = 0;
    } source;
    Device::setAccelerometerEnabled(true);
    AccelerometerDispatcher::getInstance().setSource(&source);
    EXPECT_TRUE(source.enabled);
    EXPECT_DOUBLE_EQ(source.interval, 0.02);
    Device::setAccelerometerInterval(0.5F);
    EXPECT_DOUBLE_EQ(source.interval, 0.5);
    AccelerometerDispatcher::getInstance().setSource(nullptr);
    EXPECT_FALSE(source.enabled);
}

TEST(DeviceTest, DrawsTextInThreeScripts) {
    // Ideographs and kana fill about a square each, the boxes for missing glyphs don't.
    constexpr int K_SIZE = 28;
    const struct {
        const char *name, *text;
        int squares;
    } cases[] = {
        {"latin", "Front door camera, 12:45", 0},
        {"japanese", "玄関のカメラを追加", 9},
        {"chinese", "添加门口摄像机", 7},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        const Picture picture(test.text, font(K_SIZE));
        picture.save(test.name);
        ASSERT_FALSE(picture.pixels.isNull());
        EXPECT_EQ(picture.pixels.getSize(), picture.width * picture.height * 4);
        EXPECT_TRUE(picture.premultiplied);
        EXPECT_GT(picture.right() - picture.left(), picture.width * 4 / 5);
        if (test.squares > 0)
            EXPECT_NEAR(picture.width, test.squares * K_SIZE, K_SIZE / 2);
    }
}

TEST(DeviceTest, PlacesTextInItsBox) {
    const Picture tight("Hello", font(24));
    const int width = tight.width;
    const int height = tight.height;
    const struct {
        Device::TextAlign alignment;
        int x, y;
    } cases[] = {
        {Device::TextAlign::TOP_LEFT, 0, 0},
        {Device::TextAlign::TOP_RIGHT, 200 - width, 0},
        {Device::TextAlign::CENTER, (200 - width) / 2, (100 - height) / 2},
        {Device::TextAlign::BOTTOM_RIGHT, 200 - width, 100 - height},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(static_cast<int>(test.alignment));
        const Picture boxed("Hello", font(24, Size(200.9F, 100)), test.alignment);
        EXPECT_EQ(boxed.width, 200);
        EXPECT_EQ(boxed.height, 100);
        EXPECT_NEAR(boxed.left(), tight.left() + test.x, 1);
        EXPECT_EQ(boxed.top(), tight.top() + test.y);
    }
}

TEST(DeviceTest, BreaksLinesAndLeavesOutThoseBelowTheBox) {
    const int lineHeight = Picture("Hello", font(24)).height;
    const Picture wrapped("Hello wide world", font(24, Size(70, 0)));
    EXPECT_EQ(wrapped.width, 70);
    EXPECT_EQ(wrapped.height, 3 * lineHeight);
    const Picture cut("Hello wide world", font(24, Size(70, 2.5F * static_cast<float>(lineHeight))));
    EXPECT_EQ(cut.height, static_cast<int>(2.5F * static_cast<float>(lineHeight)));
    EXPECT_LT(cut.bottom(), 2 * lineHeight);
}

TEST(DeviceTest, LeavesRoomForTheWholeStroke) {
    FontDefinition definition = font(40);
    const Picture plain("HIH", definition);
    definition.stroke = {true, Color3B::RED, 255, 5.5F};
    for (const auto alignment : {Device::TextAlign::TOP_LEFT, Device::TextAlign::TOP_RIGHT}) {
        const Picture outlined("HIH", definition, alignment);
        outlined.save("outlined");
        EXPECT_EQ(outlined.width, plain.width + 12);
        EXPECT_EQ(outlined.height, plain.height + 12);
        EXPECT_GT(outlined.left(), 0);
        EXPECT_LT(outlined.right(), outlined.width - 1);
        EXPECT_LE(outlined.left(), plain.left() + 6 - 2);
        EXPECT_EQ(outlined.at(outlined.left() + 1, outlined.height / 2)[0], 255) << "red comes first";
        EXPECT_EQ(outlined.at(outlined.left() + 1, outlined.height / 2)[2], 0);
    }
}

TEST(DeviceTest, PremultipliesTheFillColor) {
    FontDefinition definition = font(60);
    definition.fillColor = Color3B(255, 128, 0);
    definition.fillAlpha = 128;
    const Picture picture("I", definition);
    const std::uint8_t* inside = picture.at((picture.left() + picture.right()) / 2, picture.height / 2);
    EXPECT_THAT(std::vector<int>(inside, inside + 4), testing::ElementsAre(128, 64, 0, 128));
}

TEST(DeviceTest, DrawsNothingForNothing) {
    const Picture none(nullptr, font(24));
    EXPECT_TRUE(none.pixels.isNull());
    EXPECT_EQ(none.width, -1);
    EXPECT_EQ(none.height, -1);
    EXPECT_TRUE(Picture(std::string(4000, 'W').c_str(), font(24)).pixels.isNull()) << "wider than a picture can be";
    EXPECT_TRUE(Picture("no size", font(0)).pixels.isNull());
}
