#include "engine/ui/Slider.h"

#include "engine/core/Touch.h"
#include "tests/support/DrawnPicture.h"
#include "tests/support/PixelTest.h"

#include <utility>

using namespace engine;
using ui::Slider;
using ui::Widget;

namespace {

const Color4B TRACK(80, 80, 80, 255);
const Color4B PROGRESS(0, 200, 0, 255);
const Color4B THUMB(200, 0, 0, 255);
const Color4B GRAYED_THUMB(43, 43, 43, 255);

/// The track lies between (12, 30) and (52, 34); a point on it is worth a quarter of a step.
class SliderTest : public PixelTest {
protected:
    SliderTest() {
        addPicture("track", 40, 4, TRACK);
        addPicture("progress", 20, 2, PROGRESS);
        addPicture("thumb", 4, 8, THUMB);
        const auto source = Widget::TextureSource::SPRITE_FRAME;
        slider = Slider::create();
        slider->loadBarImage("track", source);
        slider->loadProgressImage("progress", source);
        slider->loadThumbImages("thumb", "", "", source);
        slider->setMaxPercent(10);
        slider->setPosition(Vec2(32, 32));
        slider->setEventCallback(
            [this](Ref*, Slider::EventType type) { events.emplace_back(type, slider->getPercent()); });
        scene->addChild(slider);
        drawFrame();
    }

    /// What lies along the track: one letter for every fourth point.
    std::string bar() {
        drawFrame();
        std::string colors;
        for (int x = 12; x < 52; x += 4) {
            const Color4B color = pixel(x + 2, 31);
            colors += color == TRACK ? '-' : color == PROGRESS ? '=' : color == THUMB ? '#' : '.';
        }
        return colors;
    }

    using Events = std::vector<std::pair<Slider::EventType, int>>;
    RefPtr<Slider> slider;
    Events events;
};

} // namespace

TEST_F(SliderTest, FillsTheTrackUpToTheThumb) {
    slider->setPercent(5);
    EXPECT_EQ(bar(), "====#-----");
    drawFrame();
    EXPECT_EQ(pixel(31, 35), THUMB);
    EXPECT_EQ(pixel(32, 28), THUMB);

    slider->setPercent(99);
    EXPECT_EQ(slider->getPercent(), 10);
    EXPECT_EQ(bar(), "=========#");
    slider->setPercent(-3);
    EXPECT_EQ(slider->getPercent(), 0);
    EXPECT_EQ(bar(), "----------");

    // A copy shows the whole progress picture, though this one shows none of it now.
    auto* copy = static_cast<Slider*>(slider->duplicate());
    slider->removeFromParent();
    scene->addChild(copy);
    copy->setPercent(10);
    EXPECT_EQ(bar(), "=========#");
}

TEST_F(SliderTest, StretchesItsBarsAsNineSlices) {
    slider->setNineSliceEnabled(true);
    slider->setPercent(5);
    EXPECT_EQ(bar(), "====#-----");
    slider->setContentSize({20, 4}); // from 22 to 42
    drawFrame();
    EXPECT_EQ(bar(), "..==#--...");
}

TEST_F(SliderTest, FollowsTheFingerThatTookTheThumb) {
    slider->setPercent(5);
    drawFrame();
    surface().touchBegan(1, {20, 32}); // on the track alone
    surface().touchEnded(1, {20, 32});
    EXPECT_TRUE(events.empty());

    int clicks = 0;
    slider->setClickCallback([&](Ref*) { ++clicks; });
    surface().touchBegan(1, {31, 32});
    surface().touchMoved(1, {63, 5});
    surface().touchMoved(1, {24.9f, 32});
    surface().touchMoved(1, {1, 32});
    surface().touchEnded(1, {1, 32});
    EXPECT_EQ(events, (Events{{Slider::EventType::THUMB_DOWN, 4},
                              {Slider::EventType::VALUE_CHANGED, 10},
                              {Slider::EventType::VALUE_CHANGED, 3},
                              {Slider::EventType::VALUE_CHANGED, 0},
                              {Slider::EventType::THUMB_UP, 0}}));
    EXPECT_EQ(clicks, 1);

    events.clear();
    drawFrame();
    surface().touchBegan(1, {12, 32});
    surface().touchCancelled(1);
    EXPECT_EQ(events, (Events{{Slider::EventType::THUMB_DOWN, 0}, {Slider::EventType::THUMB_CANCELLED, 0}}));
}

TEST_F(SliderTest, ComesToTheMouseOnItsTrack) {
    slider->setPercent(5);
    drawFrame();
    surface().touchBegan(Touch::MOUSE_ID, {20, 38}); // below the track
    surface().touchEnded(Touch::MOUSE_ID, {20, 38});
    EXPECT_TRUE(events.empty());

    surface().touchBegan(Touch::MOUSE_ID, {19, 32}); // nearer to 2 than to 1
    surface().touchMoved(Touch::MOUSE_ID, {43, 5});
    surface().touchEnded(Touch::MOUSE_ID, {43, 5});
    EXPECT_EQ(events, (Events{{Slider::EventType::THUMB_DOWN, 2},
                              {Slider::EventType::VALUE_CHANGED, 8},
                              {Slider::EventType::THUMB_UP, 8}}));
}

TEST_F(SliderTest, SurvivesACallbackThatDropsIt) {
    slider->setGenericEventCallback([&](Ref*, int) { ADD_FAILURE() << "the slider has no callbacks any more"; });
    slider->setEventCallback([this](Ref*, Slider::EventType) {
        slider->setGenericEventCallback(nullptr);
        slider->setEventCallback(nullptr);
        slider->removeFromParent();
        slider = nullptr;
    });
    surface().touchBegan(1, {12, 32});
    surface().touchEnded(1, {12, 32});
    drawFrame();
    EXPECT_EQ(slider, nullptr);
}

TEST_F(SliderTest, ShowsTheLooksWithItsThumb) {
    slider->setPercent(5);
    const auto thumbTop = [this] {
        drawFrame();
        return pixel(32, 35);
    };
    EXPECT_EQ(thumbTop(), THUMB);
    slider->setEnabled(false);
    EXPECT_EQ(thumbTop(), GRAYED_THUMB);
    EXPECT_EQ(bar(), "====.-----"); // only the thumb turns grey

    const Color4B held(200, 200, 0, 255);
    const Color4B off(0, 200, 200, 255);
    addPicture("held", 4, 8, held);
    addPicture("off", 4, 8, off);
    slider->loadThumbImages("", "held", "off", Widget::TextureSource::SPRITE_FRAME);
    slider->setEnabled(false);
    EXPECT_EQ(thumbTop(), off);
    slider->setEnabled(true);
    EXPECT_EQ(thumbTop(), THUMB);
    slider->setPressed(true);
    EXPECT_EQ(thumbTop(), held);
}

TEST_F(SliderTest, ARangeOfNothingStandsAtTheStart) {
    slider->setMaxPercent(0);
    slider->setPercent(5);
    EXPECT_EQ(slider->getPercent(), 0);
    EXPECT_EQ(bar(), "----------");
    surface().touchBegan(1, {12, 32});
    EXPECT_EQ(events, (Events{{Slider::EventType::THUMB_DOWN, 0}}));
}
