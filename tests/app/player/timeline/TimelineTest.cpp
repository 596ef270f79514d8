#include "app/player/timeline/RecordingScrollView.h"

#include "app/foundation/SGTime.h"
#include "app/media/recordings/RecordingFileData.h"
#include "app/player/timeline/ScrollCell.h"
#include "app/player/timeline/SliderLayout.h"
#include "engine/core/EventScroll.h"
#include "tests/support/CameraStream.h"
#include "tests/support/ShellTest.h"

#include <chrono>
#include <map>
#include <thread>

using namespace engine;

namespace {

constexpr Size SIZE{640, 600};
constexpr float MARK = 600; // its height on the screen
constexpr double POINTS_PER_SECOND = 0.15;

/// A time line in the lower half of the screen, of a camera that records a minute at a time.
class TimelineTest : public ShellTest, protected RecordingScrollView::Page {
protected:
    TimelineTest() {
        host().clock().set(Clock::TimePoint(std::chrono::seconds(NOW)));
        timeline = RecordingScrollView::create(
            SIZE, *this, [this](const RecordingFileData& recording, std::int64_t moment, RecordedPictureCallback done) {
                asked.push_back(moment);
                if (!answer)
                    return false;
                done(recording.filePath == "empty" ? nullptr : answer);
                return true;
            });
        scene->addChild(timeline);
        host().refresh(2);
    }

    const RecordingFileData* findRecordingAt(std::int64_t second) override {
        const auto recording = recordings.find(second / 60);
        return recording == recordings.end() ? nullptr : &recording->second;
    }
    bool isOfflineAt(std::int64_t second) override { return second < NOW - 7000; }
    bool onTimelineDragStarted() override {
        calls += "started ";
        return true;
    }
    void onTimelineDragEnded() override { calls += timeline->isAtLiveEnd() ? "live " : "ended "; }
    void seekRecordingTo(std::int64_t second) override { sought = second; }

    void record(std::int64_t second, std::int64_t eventSecond = 0, const std::string& path = "file") {
        RecordingFileData& recording = recordings[second / 60];
        recording.start = second / 60 * 60'000;
        recording.end = recording.start + 60'000;
        recording.eventTime = eventSecond * 1000;
        recording.filePath = path;
    }
    /// Where the picture of an event stands on the screen: in the middle of the event's row.
    Vec2 placeOf(std::int64_t event) const {
        const std::int64_t row = (event / 60 * 60 + 299) / 600 * 600;
        return {490, MARK - static_cast<float>(static_cast<double>(timeline->getMoment() - row) * POINTS_PER_SECOND)};
    }
    /// Without haste at the end, so that it stays there.
    void drag(float points) {
        press({300, 300});
        dragBy({0, points / 4}, 4);
        host().refresh(40);
        dragBy({}, 1);
        lift();
        host().refresh(2);
    }

    static constexpr std::int64_t NOW = 1782000123;
    RecordingScrollView* timeline = nullptr;              // the scene's
    std::map<std::int64_t, RecordingFileData> recordings; // by minute
    std::shared_ptr<const RecordedPicture> answer;
    std::vector<std::int64_t> asked;
    std::string calls;
    std::int64_t sought = 0;
};

} // namespace

TEST_F(TimelineTest, StandsAtEachSecondExactly) {
    for (std::int64_t second = NOW - 604'800; second < NOW - 600'000; second += 97) {
        timeline->scrollToTime(second);
        host().refresh();
        ASSERT_EQ(timeline->getMoment(), second);
    }
}

TEST_F(TimelineTest, IsDraggedBetweenTheFirstRecordingAndNow) {
    timeline->setEarliestTime(NOW - 10'000);
    EXPECT_TRUE(timeline->isAtLiveEnd());
    drag(150);
    EXPECT_EQ(calls, "started ended ");
    EXPECT_NEAR(timeline->getMoment(), NOW - 1000, 10);

    for (int i = 0; i < 5; ++i)
        drag(500);
    EXPECT_EQ(timeline->getMoment(), NOW - 10'000);
    timeline->scrollToTime(NOW - 10'001);
    timeline->scrollToTime(NOW + 3600);
    EXPECT_EQ(timeline->getMoment(), NOW - 10'000);

    calls.clear();
    for (int i = 0; i < 5; ++i)
        drag(-500);
    EXPECT_TRUE(calls.ends_with("started live "));
    EXPECT_NEAR(timeline->getMoment(), NOW, 10);
}

TEST_F(TimelineTest, IsAtTheLiveEndAlsoWhenANewSecondBegins) {
    timeline->scrollToTime(NOW - 600);
    press({300, 500});
    dragBy({0, -50}, 4);
    host().refresh(40); // the finger rests
    dragBy({});
    EXPECT_TRUE(timeline->isAtLiveEnd());
    host().clock().advance(std::chrono::seconds(1));
    lift();
    host().refresh(2);
    EXPECT_EQ(calls, "started live ");
}

TEST_F(TimelineTest, StandsAsSoonAsItReachesTheLiveEnd) {
    timeline->scrollToTime(NOW - 600);
    press({300, 500});
    dragBy({0, -30}, 10);
    lift(); // it would go on for seconds
    host().refresh(3);
    EXPECT_EQ(calls, "started live ");
}

TEST_F(TimelineTest, GoesOnAfterAQuickRelease) {
    press({300, 100});
    dragBy({0, 30}, 10);
    lift();
    host().refresh(3);
    EXPECT_EQ(calls, "started ");
    host().refresh(200);
    EXPECT_EQ(calls, "started ended ");
    EXPECT_LT(timeline->getMoment(), NOW - 4000); // 300 points are 2000 seconds

    press({300, 100});
    dragBy({0, 30}, 10);
    lift();
    host().refresh(3);
    tap({300, 100}); // stops it
    const std::int64_t moment = timeline->getMoment();
    host().refresh(2);
    EXPECT_EQ(calls, "started ended started ended ");
    EXPECT_EQ(timeline->getMoment(), moment);
}

TEST_F(TimelineTest, StaysWhereTheMouseRested) {
    press({300, 100});
    dragBy({0, 10}, 20);
    host().refresh(12); // a mouse says nothing meanwhile
    const std::int64_t moment = timeline->getMoment();
    lift();
    host().refresh(200);
    EXPECT_EQ(timeline->getMoment(), moment);
    EXPECT_EQ(calls, "started ended ");
}

TEST_F(TimelineTest, FollowsTheWheel) {
    for (int i = 0; i < 3; ++i) {
        timeline->followScroll(EventScroll(EventScroll::Kind::WHEEL, {300, 300}, {0, 1}));
        host().refresh(10);
    }
    EXPECT_EQ(calls, "started ");
    host().refresh(200);
    EXPECT_EQ(calls, "started ended ");
    EXPECT_NEAR(timeline->getMoment(), NOW - 1420, 30); // 71 points for each notch
}

TEST_F(TimelineTest, AnHourCanAlwaysBeScrolled) {
    timeline->setEarliestTime(NOW - 60);
    for (int i = 0; i < 3; ++i)
        drag(500);
    EXPECT_NEAR(timeline->getMoment(), NOW - 3600, 10);
}

TEST_F(TimelineTest, TappedPictureLeadsToItsEvent) {
    const std::int64_t event = (NOW - 3000) / 60 * 60 + 7;
    record(event, event);
    timeline->scrollToTime(NOW - 1500);
    host().refresh(2);
    const Vec2 picture = placeOf(event);
    tap(picture - Vec2(200, 0));
    EXPECT_EQ(sought, 0);
    tap(picture);
    EXPECT_EQ(sought, event / 60 * 60);
    EXPECT_EQ(calls, "");
}

TEST_F(TimelineTest, AClickMaySlipAsFarAsInOtherLists) {
    const std::int64_t event = (NOW - 3000) / 60 * 60 + 7;
    record(event, event);
    timeline->scrollToTime(NOW - 1500);
    host().refresh(2);
    for (const int pixels : {2, -7, 7, 8}) {
        SCOPED_TRACE(pixels);
        const bool isClick = pixels < 8;
        sought = 0;
        press(placeOf(event));
        dragBy({0, pixels < 0 ? -1.0F : 1.0F}, std::abs(pixels));
        lift();
        EXPECT_EQ(sought, isClick ? event / 60 * 60 : 0);
        EXPECT_EQ(calls, isClick ? "" : "started ");
    }
}

TEST_F(TimelineTest, ShowsAnEventsPictureAndKeepsIt) {
    const CameraStream stream({.pictures = 1, .sampleRate = 0});
    const std::int64_t event = NOW - 3000;
    record(event, event);
    timeline->scrollToTime(NOW - 1500);
    host().refresh(3);
    EXPECT_GT(asked.size(), 1); // the others were in its way
    answer = std::make_shared<RecordedPicture>(std::make_shared<StreamHeader>(stream.header), stream.frames.at(0));

    const auto isPictureShown = [&] {
        const Vec2 place = placeOf(event);
        const auto pixel = static_cast<std::size_t>(1138 - place.y) * 640 + static_cast<std::size_t>(place.x);
        const Color4B color = surface().readPicture()[pixel];
        const int grey = (CameraStream::getGrey(0) - 16) * 255 / 219; // pictures don't use the whole range
        return std::abs(color.r - grey) < 8 && std::abs(color.g - grey) < 8 && std::abs(color.b - grey) < 8;
    };
    for (int i = 0; i < 300 && !isPictureShown(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        host().refresh();
    }
    EXPECT_TRUE(isPictureShown());
    EXPECT_EQ(asked.back(), event * 1000);

    // Back from another day, it's there at once.
    asked.clear();
    timeline->scrollToTime(NOW - 90'000);
    host().refresh(2);
    timeline->scrollToTime(NOW - 1500);
    host().refresh(2);
    EXPECT_TRUE(isPictureShown());
    EXPECT_TRUE(asked.empty());
}

TEST_F(TimelineTest, IsInNoHurryWhereNoPictureCame) {
    answer = std::make_shared<RecordedPicture>();
    record(NOW - 3000, NOW - 3000, "empty");
    timeline->scrollToTime(NOW - 1500);
    host().refresh(20 * 60);
    EXPECT_EQ(asked.size(), 1);
    host().refresh(20 * 60); // the storage may have been busy
    EXPECT_EQ(asked.size(), 2);
}

// ---- The slider

namespace {

class SliderTest : public ShellTest {
protected:
    SliderTest() {
        slider->setMaxValue(7200);
        slider->setPosition(Vec2(0, 500));
        slider->setDragCallback([this](SliderLayout*) { ++drags; });
        slider->setReleaseCallback([this](SliderLayout*) { ++releases; });
        scene->addChild(slider);
        host().refresh(2);
    }

    SliderLayout* slider = SliderLayout::create({640, 8}, "video-slider-track-icon.png", "pub_bu_white.png");
    int drags = 0;
    int releases = 0;
};

} // namespace

TEST_F(SliderTest, FollowsTheFinger) {
    tap({320, 504}); // the middle
    EXPECT_NEAR(slider->getValue(), 3600, 30);
    EXPECT_EQ(releases, 1);
    tap({320, 530}); // above it
    EXPECT_EQ(releases, 1);

    press({320, 504});
    dragBy({1, 0});
    EXPECT_EQ(drags, 0);
    dragBy({-10, 0});
    EXPECT_EQ(drags, 1);
    EXPECT_LT(slider->getValue(), 3600);
    dragBy({-400, 0});
    EXPECT_EQ(slider->getValue(), 0);
    lift();
    EXPECT_EQ(releases, 2);
}

TEST_F(SliderTest, KeepsItsValueInRange) {
    slider->setValue(9000);
    EXPECT_EQ(slider->getValue(), 7200);
    slider->setMaxValue(100);
    EXPECT_EQ(slider->getValue(), 100);
    slider->setMaxValue(0); // before anything is known
    slider->setEventMarkers({0, 5});
    EXPECT_EQ(slider->getValue(), 0);
    tap({320, 504});
    EXPECT_EQ(slider->getValue(), 0);
    host().refresh();
}
