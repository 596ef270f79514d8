#include "app/player/timeline/SegmentWindow.h"

#include "app/foundation/JsonHelpers.h"
#include "engine/platform/headless/ManualClock.h"

#include <gtest/gtest.h>

namespace {

constexpr std::int64_t NOW = 1'782'000'000; // seconds since 1970
constexpr std::int64_t MINUTE = 60;
constexpr std::int64_t HOUR = 3600;

/// A service that has recordings of every minute but for some, and answers when it's told to.
class SegmentWindowTest : public testing::Test {
protected:
    using Bodies = std::vector<MYJson::Value>;

    Bodies take(const std::string& tag) {
        Bodies taken;
        std::erase_if(requests, [&](const MYJson::Value& body) {
            if (jsonText(body, "tag") != tag)
                return false;
            taken.push_back(body);
            return true;
        });
        return taken;
    }

    static void record(RecordingList& list, std::int64_t second, std::int64_t length = MINUTE) {
        RecordingFileData recording;
        recording.start = second * 1000;
        recording.end = (second + length) * 1000;
        list.push_back(recording);
    }
    bool answer(const MYJson::Value& request, const RecordingList& recordings, bool isRefused = false) {
        RecordingListReply reply;
        reply.tag = jsonText(request, "tag");
        reply.start = jsonInt64(request, "start");
        reply.end = jsonInt64(request, "end");
        reply.isAscending = true;
        reply.isRefused = isRefused;
        reply.recordings = recordings;
        return window.take(reply);
    }
    bool answerEvents(const MYJson::Value& request, const std::vector<EventListReply::Event>& events,
                      bool isRefused = false) {
        EventListReply reply;
        reply.tag = jsonText(request, "tag");
        reply.from = jsonInt64(request, "from");
        reply.to = jsonInt64(request, "to");
        reply.limit = jsonInt(request, "Limit");
        reply.events = events;
        reply.isRefused = isRefused;
        return window.take(reply);
    }
    void pass(float seconds) {
        clock.advance(std::chrono::microseconds(static_cast<std::int64_t>(seconds * 1e6)));
        window.update(seconds);
    }

    /// The latest one that can be complete.
    RecordingList openWithOneRecording() {
        window.lookAt(NOW * 1000);
        pass(0);
        RecordingList recordings;
        record(recordings, NOW - 90);
        answer(take("updateRecording").at(0), recordings);
        return recordings;
    }

    engine::ManualClock clock{engine::Clock::TimePoint(std::chrono::seconds(NOW))};
    Bodies requests;
    SegmentWindow window{57, [this](FrameCommand, const MYJson::Value& body) { requests.push_back(body); }};
};

} // namespace

TEST_F(SegmentWindowTest, AsksForTheMomentFirst) {
    window.lookAt((NOW - 5 * HOUR) * 1000);
    window.update(0);
    const Bodies first = take("updateRecording");
    ASSERT_EQ(first.size(), 1);
    EXPECT_EQ(jsonInt64(first[0], "end"), (NOW - 4 * HOUR) * 1000);
    EXPECT_EQ(jsonInt64(first[0], "end") - jsonInt64(first[0], "start"), 7'199'000);
    for (int i = 0; i < 20; ++i)
        pass(0.6f);
    EXPECT_EQ(take("updateRecording").size(), 11);
    pass(10);
    EXPECT_EQ(take("updateRecording").size(), 1); // the first once more, which had no answer
}

TEST_F(SegmentWindowTest, FindsRecordingsAcrossItsSegments) {
    const std::int64_t boundary = NOW - 2 * HOUR; // the newest segment's end of the one before
    window.lookAt(NOW * 1000);
    pass(0);
    RecordingList newer;
    record(newer, boundary + 5, 10); // an alarm's clip of what the older one shows too
    record(newer, boundary + 100);
    ASSERT_TRUE(answer(take("updateRecording").at(0), newer));
    pass(0.6f);
    RecordingList older;
    record(older, boundary - 30);
    ASSERT_TRUE(answer(take("updateRecording").at(0), older));

    const auto findStart = [this](std::int64_t second) {
        const RecordingFileData* recording = window.findRecordingAt(second);
        return recording ? recording->start / 1000 : 0;
    };
    EXPECT_EQ(findStart(boundary + 10), boundary - 30);
    EXPECT_EQ(findStart(boundary + 20), boundary - 30);
    EXPECT_EQ(findStart(boundary + 120), boundary + 100);
    EXPECT_EQ(findStart(boundary + 200), 0);
    EXPECT_EQ(findStart(NOW - 48 * HOUR), 0);
}

TEST_F(SegmentWindowTest, MovesWithTheMoment) {
    window.lookAt(NOW * 1000);
    const std::int64_t newest = window.getNewestSegment().end;
    window.lookAt((NOW - 12 * HOUR) * 1000);
    EXPECT_EQ(window.getNewestSegment().end, newest); // near enough
    window.lookAt((NOW - 17 * HOUR) * 1000);
    EXPECT_EQ(window.getNewestSegment().end, newest - 2 * RecordingSegment::LENGTH);
    EXPECT_TRUE(window.findSegment((NOW - 27 * HOUR) * 1000));

    window.lookAt((NOW - 200 * HOUR) * 1000);
    EXPECT_TRUE(window.findSegment((NOW - 200 * HOUR) * 1000));
    EXPECT_TRUE(window.findSegment((NOW - 190 * HOUR) * 1000));
    window.lookAt(NOW * 1000);
    EXPECT_EQ(window.getNewestSegment().end, newest);
}

TEST_F(SegmentWindowTest, GoesOnWithTheClock) {
    RecordingList recordings = openWithOneRecording();

    pass(300);
    window.lookAt((NOW + 300) * 1000);
    EXPECT_EQ(window.getNewestSegment().start, (NOW + 1) * 1000);
    pass(0);
    answer(take("updateRecording").back(), {});
    pass(31);
    const Bodies news = take("updateAdd");
    ASSERT_EQ(news.size(), 1);
    // An alarm's clip may come after what was recorded later.
    EXPECT_LT(jsonInt64(news[0], "start"), (NOW - 120) * 1000);
    recordings.clear();
    record(recordings, NOW - 120, 20);
    record(recordings, NOW - 90);
    record(recordings, NOW - 30);
    record(recordings, NOW + 30);
    answer(news[0], recordings);
    EXPECT_TRUE(window.findRecordingAt(NOW - 110));
    EXPECT_TRUE(window.findRecordingAt(NOW - 10)); // of the segment before
    EXPECT_TRUE(window.findRecordingAt(NOW + 60));
    EXPECT_EQ(window.getNewestSegment().recordings.size(), 1);
    EXPECT_EQ(window.getTwoHours((NOW + 60) * 1000).recordings.size(), 4);
}

TEST_F(SegmentWindowTest, HearsOfWhatWasBeingRecordedAtItsEnd) {
    RecordingList recordings = openWithOneRecording();
    for (int i = 0; i < 29; ++i)
        pass(1);
    EXPECT_TRUE(take("updateAdd").empty()); // none can be complete yet
    for (int i = 0; i < 12; ++i) {
        window.hurry();
        pass(1);
    }
    const Bodies news = take("updateAdd");
    ASSERT_EQ(news.size(), 2);
    record(recordings, NOW - 30);
    answer(news[1], recordings);
    EXPECT_TRUE(window.findRecordingAt(NOW - 5));
}

TEST_F(SegmentWindowTest, AsksAgainForWhatWasListedWhileTheDeviceSlept) {
    openWithOneRecording();
    clock.advance(std::chrono::seconds(150));
    window.lookAt((NOW + 150) * 1000);
    pass(0);
    pass(0.6f);
    const Bodies lists = take("updateRecording");
    ASSERT_EQ(lists.size(), 2);
    EXPECT_EQ(jsonInt64(lists[1], "end"), NOW * 1000);
}

TEST_F(SegmentWindowTest, HearsOfAFilmThatBeginsWithAPicture) {
    RecordingList recordings = openWithOneRecording();
    for (const std::int64_t length : {0, 20}) {
        record(recordings, NOW - 20, length);
        recordings.back().filePath = std::to_string(length);
        for (int i = 0; i < 7; ++i) {
            window.hurry();
            pass(1);
        }
        answer(take("updateAdd").at(0), recordings);
    }
    EXPECT_EQ(window.getNewestSegment().recordings.size(), 3);
}

TEST_F(SegmentWindowTest, HearsOfNewRecordingsThoughAListWasRefused) {
    window.lookAt(NOW * 1000);
    pass(0);
    answer(take("updateRecording").at(0), {}, true);
    pass(31);
    RecordingList recordings;
    record(recordings, NOW - 20, 20);
    answer(take("updateAdd").at(0), recordings);
    EXPECT_TRUE(window.findRecordingAt(NOW - 10));
}

TEST_F(SegmentWindowTest, TellsTheFilmOfAnEventFromWhatLedToIt) {
    const struct {
        const char* what;
        std::vector<std::pair<int, int>> films; // seconds from the event on
        bool isFilmed;
        int first = 0; // event that the last film is known for
    } cases[] = {
        {"nothing yet", {{-600, -584}}, false},
        {"only what led to it, with key frames each 4 s", {{-20, 3}}, false},
        {"its film too", {{-20, 3}, {3, 19}}, true},
        {"only what led to it, just after the film of another event", {{-20, -4}, {-4, 6}}, false},
        {"the end of another event's film", {{-20, -12}, {-12, 5}}, true},
        {"the end of another event's only film", {{-22, 8}}, true, -20},
        {"what led to an event and the next one", {{-20, 3}}, false, -4},
        {"a camera's own clip", {{-5, 6}}, true},
        {"the end of a minute of a camera that always records", {{-114, -54}, {-54, 6}}, true},
        {"the end of its last second", {{-119, -59}, {-59, 1}}, false},
        {"a film of later, which came first", {{-20, 3}, {40, 56}}, false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.what);
        window = SegmentWindow(57, [this](FrameCommand, const MYJson::Value& body) { requests.push_back(body); });
        requests.clear();
        window.lookAt(NOW * 1000);
        pass(0);
        RecordingList recordings;
        for (const auto& [start, end] : test.films)
            record(recordings, NOW - 100 + start, end - start);
        if (test.first != 0)
            recordings.back().eventTime = (NOW - 100 + test.first) * 1000;
        answer(take("updateRecording").at(0), recordings);
        EXPECT_EQ(window.isFilmed((NOW - 100) * 1000), test.isFilmed);
    }
}

TEST_F(SegmentWindowTest, KnowsAPictureThatHasJustLeftTheLastTwoHours) {
    window.lookAt(NOW * 1000);
    pass(60);
    window.lookAt((NOW - 2 * HOUR + 10) * 1000);
    RecordingList recordings;
    record(recordings, NOW - 2 * HOUR + 10, 0);
    answer(take("updateRecording").at(0), recordings);
    EXPECT_EQ(window.getTwoHours((NOW - 2 * HOUR + 10) * 1000).recordings.size(), 1);
}

TEST_F(SegmentWindowTest, KnowsWhatHappened) {
    window.lookAt(NOW * 1000);
    pass(0);
    EXPECT_TRUE(take("CurVideoData").empty());
    RecordingList recordings;
    record(recordings, NOW - 120);
    answer(take("updateRecording").at(0), recordings);
    pass(0.1f);
    answerEvents(take("CurVideoData").at(0), {{1, NOW - 100, "motion"}});
    EXPECT_EQ(window.findRecordingAt(NOW - 100)->eventTime, (NOW - 100) * 1000);

    // A full list leaves older times open.
    std::vector<EventListReply::Event> outages(120, {2, NOW - 5 * HOUR, "camera online"});
    outages[0] = {4, NOW - 3 * HOUR, "camera online"};
    outages[1] = {3, NOW - 4 * HOUR, "camera offline"};
    for (int i = 2; i < 120; ++i)
        outages[i].id = -i;
    answerEvents(take("OfflineEvents").at(0), outages);
    EXPECT_TRUE(window.isOfflineAt(NOW - 3 * HOUR - 60));
    EXPECT_FALSE(window.isOfflineAt(NOW - 60));
    pass(0.1f);
    const Bodies older = take("BackOfflineEvents");
    ASSERT_EQ(older.size(), 1);
    EXPECT_EQ(jsonInt64(older[0], "to"), NOW - 5 * HOUR - 1);
}

TEST_F(SegmentWindowTest, RefusedListsStayRefused) {
    window.lookAt(NOW * 1000);
    pass(0);
    const MYJson::Value request = take("updateRecording").at(0);
    EXPECT_TRUE(answer(request, {}, true));
    EXPECT_FALSE(answer(request, {}));
    for (int i = 0; i < 50; ++i)
        pass(1);
    for (const MYJson::Value& body : take("updateRecording"))
        EXPECT_NE(jsonInt64(body, "end"), jsonInt64(request, "end"));

    for (const MYJson::Value& outages : take("OfflineEvents"))
        answerEvents(outages, {}, true);
    for (int i = 0; i < 50; ++i)
        pass(1);
    EXPECT_TRUE(take("OfflineEvents").empty());
}
