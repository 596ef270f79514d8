#include "app/media/recordings/RecordingReplies.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/SGTime.h"
#include "app/media/recordings/OfflineEvents.h"

#include <gmock/gmock.h>

#include <optional>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

MYJson::Value item(const std::string& storage, const std::string& protocol, const std::string& bucket) {
    MYJson::Value item;
    item["storage_type"] = storage;
    item["protocol"] = protocol;
    item["bucket"] = bucket;
    item["filename"] = "f";
    return item;
}

RecordingList makeRecordings(const std::vector<std::pair<int, int>>& seconds) {
    RecordingList recordings;
    for (const auto& [start, end] : seconds) {
        RecordingFileData recording;
        recording.start = start * 1000;
        recording.end = end * 1000;
        recordings.push_back(recording);
    }
    return recordings;
}

EventListReply events(std::int64_t from, std::int64_t to, const std::vector<std::pair<int, bool>>& events,
                      int limit = 0) {
    EventListReply reply;
    reply.from = from;
    reply.to = to;
    reply.limit = limit;
    for (const auto& [time, isOffline] : events)
        reply.events.push_back({time, time, isOffline ? "camera offline" : "camera online"});
    return reply;
}

} // namespace

TEST(RecordingReplies, TellWhereARecordingLies) {
    const struct {
        const char* storage;
        const char* protocol;
        const char* bucket;
        std::string url;
    } cases[] = {
        {"s3", "https", "storage.example", "https://storage.example/f"},
        {"s3", "", "storage.example", "http://storage.example/f"},
        {"googleDrive", "https", "", "https://" + GoogleDriveHost + "/drive/v3/files/f?alt=media"},
        {"B2", "https", "b", "https://" + B2DownloadHost + "/b2api/v1/b2_download_file_by_id?fileId=f"},
        {"googleDrive", "https", "s3bkt", LocalTestStorageUrl1 + "/f"},
        {"s3", "https", "test-recordings", LocalTestStorageUrl2 + "/f"},
        {"s3", "https", "video017", "http://video017" + ChinaBucketSuffix + "/f"},
    };
    for (const auto& test : cases) {
        MYJson::Value body;
        body["data"]["Items"][0] = item(test.storage, test.protocol, test.bucket);
        const RecordingListReply reply = RecordingListReply::parse(body);
        ASSERT_EQ(reply.recordings.size(), 1);
        const RecordingFileData& recording = reply.recordings[0];
        // B2 and Google Drive have addresses of their own, which the local buckets replace.
        const std::string path = recording.filePath.substr(recording.filePath.rfind('/'));
        EXPECT_EQ(recording.baseUrl + (test.url.ends_with("/f") ? path : recording.filePath), test.url);
    }
}

TEST(RecordingReplies, SpellNamesAsTheStorageDoes) {
    const auto getPath = [](const char* storage) {
        MYJson::Value body;
        body["data"]["Items"][0] = item(storage, "http", "clips.example");
        body["data"]["Items"][0]["filename"] = "30d/home+42@town/57_1.fm";
        return RecordingListReply::parse(body).recordings.at(0).filePath;
    };
    EXPECT_EQ(getPath("S3Local"), "/30d/home%2B42%40town/57_1.fm");
    EXPECT_EQ(getPath("localStrage"), "/30d/home+42@town/57_1.fm"); // devices look for the name itself
}

TEST(RecordingReplies, SayWhetherTheyAreLists) {
    const auto parse = [](const char* text) { return RecordingListReply::parse(stringToJson(text)); };
    EXPECT_TRUE(parse(R"({"cameraId":5})").isWithoutStatus);
    EXPECT_TRUE(parse(R"({"status":0})").isRefused);
    const auto now = std::to_string(nowMillis() + 9000);
    const RecordingListReply reply = parse((R"({"status":1,"cameraId":5,"tag":"t","start":1700000000000,"end":2,
        "ScanIndexForward":true,"data":{"Items":[{"start_time":1700000000123,"expired_time":)" +
                                            now + "}, 7]}}")
                                               .c_str());
    EXPECT_FALSE(reply.isRefused || reply.isWithoutStatus);
    EXPECT_EQ(reply.start, 1'700'000'000'000);
    EXPECT_EQ(reply.recordings[0].start, 1'700'000'000'123);
    EXPECT_TRUE(reply.recordings[0].isExpired);
    EXPECT_THAT(parse(R"({"status":1,"data":{"Items":{"0":{}}}})").recordings, IsEmpty());
}

TEST(RecordingReplies, TellWhichRecordingsExpire) {
    const std::int64_t now = nowMillis();
    const struct {
        MYJson::Value expiry;
        bool isExpired;
    } cases[] = {
        {MYJson::nullValue, false}, // only some storages have one
        {0, false},
        {MYJson::Int64(now - 1000), true},
        {MYJson::Int64(now + 9000), true},
        {MYJson::Int64(now + 60'000), false},
    };
    for (const auto& test : cases) {
        MYJson::Value body;
        body["data"]["Items"][0]["expired_time"] = test.expiry;
        EXPECT_EQ(RecordingListReply::parse(body).recordings.at(0).isExpired, test.isExpired) << jsonText(test.expiry);
    }
}

TEST(RecordingReplies, EventsMarkTheirRecordings) {
    RecordingList recordings = makeRecordings({{0, 60}, {60, 120}, {120, 180}, {300, 360}});
    EventListReply reply = EventListReply::parse(stringToJson(
        R"({"status":1,"eventList":[{"id":3,"unixTimeStamp":298,"name":"motion"},{"unixTimeStamp":240},
            {"unixTimeStamp":61},{"unixTimeStamp":20}]})"));
    markEvents(recordings, reply.events);
    std::vector<std::int64_t> times;
    for (const RecordingFileData& recording : recordings)
        times.push_back(recording.eventTime / 1000);
    EXPECT_THAT(times, ElementsAre(61, 61, 0, 298));
}

TEST(RecordingList, FindsTheRecordingOfAMoment) {
    const RecordingList recordings = makeRecordings({{100, 160}, {161, 220}, {300, 360}, {480, 540}});
    const struct {
        int second;
        Reach reach;
        std::optional<int> start;
    } cases[] = {
        {99, Reach::TIME_LINE, std::nullopt},
        {1, Reach::PLAYING, 100},
        {100, Reach::EXACT, 100},
        {160, Reach::EXACT, 100},
        {220, Reach::EXACT, 161},
        {221, Reach::EXACT, std::nullopt},
        {245, Reach::TIME_LINE, 161},
        {260, Reach::TIME_LINE, std::nullopt},
        {255, Reach::PLAYING, 161},
        {260, Reach::PLAYING, 161},
        {261, Reach::PLAYING, 300},
        {275, Reach::TIME_LINE, 300},
        {420, Reach::PLAYING, 300},
        {541, Reach::PLAYING, std::nullopt},
    };
    for (const auto& test : cases) {
        const RecordingFileData* found = findRecording(recordings, test.second, test.reach);
        EXPECT_EQ(found ? std::optional<int>(found->start / 1000) : std::nullopt, test.start) << test.second;
    }
    EXPECT_EQ(findRecording({}, 5, Reach::PLAYING), nullptr);
}

// With an alarm, a hub's camera sends clips and pictures of what its stream's recordings may show as well.

TEST(RecordingList, OfSeveralRecordingsTheOneThatGoesOnCounts) {
    RecordingList recordings = makeRecordings(
        {{0, 60}, {20, 30}, {50, 70}, {60, 120}, {75, 75}, {200, 260}, {210, 220}, {230, 230}, {300, 300}});
    recordings[5].expiry = 1;
    const struct {
        int second;
        Reach reach;
        std::optional<int> start;
    } cases[] = {
        {25, Reach::EXACT, 0},
        {45, Reach::EXACT, 0},
        {55, Reach::EXACT, 50},
        {60, Reach::EXACT, 60},
        {75, Reach::EXACT, 60},
        // An expired one leaves its place to the clip.
        {205, Reach::EXACT, 200},
        {209, Reach::TIME_LINE, 210},
        {215, Reach::EXACT, 210},
        {225, Reach::EXACT, 200},
        {232, Reach::EXACT, 230},
        // A picture stays for a while.
        {304, Reach::TIME_LINE, 300},
        {306, Reach::TIME_LINE, std::nullopt},
    };
    for (const auto& test : cases) {
        const RecordingFileData* found = findRecording(recordings, test.second, test.reach);
        EXPECT_EQ(found ? std::optional<int>(found->start / 1000) : std::nullopt, test.start) << test.second;
    }
}

TEST(RecordingList, PlaysNothingTwice) {
    const struct {
        std::vector<std::pair<int, int>> recorded;
        std::vector<int> played;
    } cases[] = {
        {{{0, 60}, {20, 30}, {50, 70}, {61, 121}, {75, 75}, {115, 130}, {117, 135}, {121, 181}}, {0, 61, 121}},
        {{{0, 60}, {50, 70}, {120, 180}}, {0, 50, 120}}, // the stream has a gap
        {{{0, 2}, {2, 4}, {4, 6}}, {0, 2, 4}},
        {{{10, 10}, {11, 11}, {12, 12}}, {10, 11, 12}},
    };
    for (const auto& test : cases) {
        RecordingList list;
        for (const RecordingFileData& recording : makeRecordings(test.recorded))
            addToPlayList(list, recording);
        std::vector<int> played;
        for (const RecordingFileData& recording : list)
            played.push_back(static_cast<int>(recording.start / 1000));
        EXPECT_EQ(played, test.played);
    }
    RecordingList list;
    for (RecordingFileData& recording : makeRecordings({{0, 60}, {50, 61}, {61, 61}})) {
        if (recording.isPicture())
            recording.start = recording.end += 500;
        addToPlayList(list, recording);
    }
    EXPECT_EQ(list.size(), 3) << "a picture doesn't go on with the stream";
}

TEST(OfflineEvents, MakeOneSpanOfEachAbsence) {
    constexpr bool OFF = true;
    constexpr bool ON = false;
    using Span = OfflineEvents::Span;
    OfflineEvents offline;
    EXPECT_TRUE(offline.add(events(0, 1000, {{900, OFF}, {800, ON}, {750, OFF}, {700, OFF}, {600, ON}}, 5)));
    EXPECT_THAT(offline.getSpans(), ElementsAre(Span{900, 1000}, Span{750, 800}));
    EXPECT_EQ(offline.getCoveredFrom(), 600) << "a full list has left out older events";
    EXPECT_FALSE(offline.add(events(0, 1000, {{500, OFF}}, 5))) << "a repeated answer";

    EXPECT_TRUE(offline.add(events(1001, 1200, {{1100, ON}, {900, OFF}})));
    EXPECT_TRUE(offline.add(events(100, 599, {{300, OFF}})));
    EXPECT_THAT(offline.getSpans(), ElementsAre(Span{900, 1100}, Span{750, 800}, Span{300, 600}));
    EXPECT_EQ(offline.getCoveredFrom(), 100);
    EXPECT_TRUE(offline.isOffline(300) && offline.isOffline(1100));
    EXPECT_FALSE(offline.isOffline(299) || offline.isOffline(850) || offline.isOffline(1101));

    offline.trim(500, 1000);
    EXPECT_TRUE(offline.isOffline(550) && offline.isOffline(950));
    EXPECT_EQ(offline.getCoveredTo(), 1000);
}
