#include "app/media/upload/GoogleDriveStorage.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/SGTime.h"
#include "app/net/account/SignIn.h"
#include "tests/app/media/upload/UploadTest.h"

#include <algorithm>
#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <map>
#include <sys/resource.h>
#include <sys/stat.h>

using namespace std::chrono_literals;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

constexpr std::uint32_t MINUTE = 60'000;

class GoogleDriveStorageTest : public UploadTest, public ClientDelegate {
protected:
    GoogleDriveStorageTest() { ClientDelegate::setInstance(this); }

    void onDriveAccess(const std::string& accessToken, const std::string& refreshToken,
                       const std::string& folderId) override {
        storage.setAccessToken(accessToken);
        storage.setRefreshToken(refreshToken);
        storage.setFolderId(folderId);
    }

    void open(const std::string& plan) {
        signIn();
        subscribe(plan);
        AccountData* account = AccountData::getInstance();
        storage.setStreamKeys(account->getServerKey(), STREAM_KEY);
        ASSERT_TRUE(storage.openRecordFile(CAMERA, EncryptedCamera::makeHeader()));
    }
    bool push(const EncryptedCamera::Piece& piece) {
        return storage.writeFrame(CAMERA, piece.isKeyFrame, piece.time, piece.bytes);
    }
    void pushGroups(std::uint32_t from, std::uint32_t to, std::size_t keyFrameSize = 40) {
        for (; from < to; from += 2000) {
            push(EncryptedCamera::makeKeyFrame(from, keyFrameSize));
            for (const auto& piece : EncryptedCamera::makeRun(from))
                push(piece);
            client.skip(2s);
        }
    }
    /// So many minutes of so many cameras, whose recordings end at the same time.
    void film(int cameras, std::uint32_t minutes) {
        MYJson::Value list;
        list["status"] = 1;
        for (int camera = 1; camera <= cameras; ++camera) {
            MYJson::Value subscription;
            subscription["id"] = subscription["camera_id"] = camera;
            subscription["plan"] = DRIVE_PLAN;
            list["list"].append(subscription);
        }
        AccountData::getInstance()->parseSubscriptions(jsonToString(list));
        storage.setStreamKeys(AccountData::getInstance()->getServerKey(), STREAM_KEY);
        for (int camera = 1; camera <= cameras; ++camera)
            ASSERT_TRUE(storage.openRecordFile(camera, EncryptedCamera::makeHeader()));
        for (std::uint32_t time = 0; time <= minutes * MINUTE; time += 10'000) {
            const EncryptedCamera::Piece piece = EncryptedCamera::makeKeyFrame(time);
            for (int camera = 1; camera <= cameras; ++camera)
                storage.writeFrame(camera, true, time, piece.bytes);
            client.skip(10s);
        }
    }
    std::vector<std::string> files(const std::string& folder) const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(home.path() + folder))
            if (entry.is_regular_file())
                names.push_back(entry.path().filename());
        return names;
    }
    std::size_t countRequests(const std::string& method, int status) const {
        return service
            .entries([&](const Json::Value& entry) {
                return entry["event"] == "store" && entry["method"] == method && entry["status"] == status;
            })
            .size();
    }
    /// Lets so much time pass after Drive's last answer, and the uploads take notice.
    void pause(std::chrono::seconds time) {
        client.turnFor(500ms);
        client.skip(time);
        client.turnFor(700ms);
    }

    GoogleDriveStorage storage;
};

TEST_F(GoogleDriveStorageTest, ARecordedHourReachesDriveWithoutAGap) {
    open(DRIVE_PLAN);
    for (std::uint32_t minute = 0; minute < 60; ++minute) {
        pushGroups(minute * MINUTE, (minute + 1) * MINUTE);
        if (minute % 5 == 4) // some may wait
            ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, minute));
    }
    pushGroups(60 * MINUTE, 60 * MINUTE + 1);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 60));
    std::vector<std::uint32_t> times;
    for (const Json::Value& file : stored())
        std::ranges::copy(pictureTimes(file), std::back_inserter(times));
    ASSERT_THAT(times, SizeIs(7200));
    for (std::uint32_t i = 0; i < times.size(); ++i)
        ASSERT_EQ(times[i], i * 500);
    EXPECT_EQ(notice(0)["fileName"], stored()[0]["id"]);
    EXPECT_EQ(notice(0)["storageType"], "googleDrive");
    EXPECT_GE(notice(59)["endTime"].asInt64() - notice(0)["startTime"].asInt64(), 60 * MINUTE);
    EXPECT_THAT(service.frames(FrameCommand::DRIVE_SET_FOLDER), SizeIs(1));
    EXPECT_TRUE(client.turnUntil([this] { return files("googeldrivestorage").empty(); }));
    EXPECT_THAT(files("storage"), IsEmpty());
}

TEST_F(GoogleDriveStorageTest, GoesOnWithNewAccessAndANewFolder) {
    open(DRIVE_PLAN);
    storage.setAccessToken("expired");
    storage.setRefreshToken("expired");
    storage.setFolderId("removed by the user");
    pushGroups(0, 3 * MINUTE + 1);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 3));
    EXPECT_EQ(countRequests("POST", 401), 1U);
    EXPECT_EQ(countRequests("POST", 404), 1U);
    EXPECT_THAT(service.frames(FrameCommand::DRIVE_RENEW_ACCESS), SizeIs(1));
    EXPECT_THAT(service.frames(FrameCommand::DRIVE_SET_FOLDER), SizeIs(1));
}

TEST_F(GoogleDriveStorageTest, TheOldestMakeRoomInAFullDrive) {
    open(DRIVE_PLAN);
    pushGroups(0, 2 * MINUTE + 1);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 2));
    service.follow(R"({"do":"stores","free":0,"refuse":[403,503]})"); // the look at its free space fails at first
    pushGroups(2 * MINUTE + 2000, 3 * MINUTE + 1);
    // The empty answer to a deletion is confirmed by another try.
    EXPECT_TRUE(client.turnUntil([this] { return countRequests("DELETE", 404) == 2; }));
    client.speed = 20;
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 3));
    EXPECT_EQ(countRequests("DELETE", 204), 2U);
}

TEST_F(GoogleDriveStorageTest, AFullDriveCostsNeitherRecordingsNorTheLine) {
    open(DRIVE_PLAN);
    pushGroups(0, MINUTE + 1);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    service.follow(R"({"do":"stores","free":-100})"); // the user's own files fill it
    pushGroups(MINUTE + 2000, 2 * MINUTE + 1);
    ASSERT_TRUE(client.turnUntil([this] { return countRequests("DELETE", 404) == 1; }));
    for (int minute = 0; minute < 3; ++minute)
        pause(1min);
    EXPECT_EQ(countRequests("POST", 403), 1U);
    EXPECT_EQ(countRequests("DELETE", 204), 1U);

    service.follow(R"({"do":"stores","free":10240})");
    client.speed = 20;
    EXPECT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 2));
}

TEST_F(GoogleDriveStorageTest, ADriveThatRefusesIsLeftAloneForLongerEachTime) {
    open(DRIVE_PLAN);
    pushGroups(0, MINUTE + 1);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    refuseAll();
    pushGroups(MINUTE + 2000, 2 * MINUTE + 1);
    std::size_t tries = 1;
    for (const auto time : {1min, 2min, 4min}) {
        ASSERT_TRUE(client.turnUntil([&] { return countRequests("POST", 503) == tries; }));
        pause(time - 10s);
        ASSERT_EQ(countRequests("POST", 503), tries++) << time.count();
        client.skip(10s);
    }
    ASSERT_TRUE(client.turnUntil([&] { return countRequests("POST", 503) == tries; }));

    // Whoever signs in now has another Drive.
    signOff();
    service.follow(R"({"do":"stores"})");
    open(DRIVE_PLAN);
    pushGroups(0, MINUTE + 1);
    EXPECT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 2));
}

TEST_F(GoogleDriveStorageTest, NoCameraLosesItsRecordingsToTheOthers) {
    constexpr int CAMERAS = 12;
    signIn();
    film(CAMERAS, 1);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, CAMERAS));

    service.follow(R"({"do":"stores","free":-100})");
    film(CAMERAS, 1);
    ASSERT_TRUE(client.turnUntil([this] { return countRequests("POST", 403) == 1; }));
    client.turnFor(500ms); // or what comes now might be dropped for the refusal
    film(CAMERAS, 3);
    const std::int64_t lastMinute = nowMillis() - MINUTE;
    service.follow(R"({"do":"stores","free":10240})");
    client.speed = 20;
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 3 * CAMERAS));
    std::map<int, int> counts;
    int latest = 0;
    for (const auto& frame : service.frames(FrameCommand::UPLOADED_FILE)) {
        ++counts[frame["body"]["cameraId"].asInt()];
        latest += frame["body"]["endTime"].asInt64() > lastMinute ? 1 : 0;
    }
    EXPECT_THAT(counts, testing::AllOf(SizeIs(CAMERAS), testing::Each(testing::Pair(testing::_, 3))));
    EXPECT_EQ(latest, CAMERAS); // whoever makes room after an alarm wants its film
}

TEST_F(GoogleDriveStorageTest, ACameraKeepsItsTurnThoughItsOldestRecordingGoes) {
    signIn();
    service.follow(R"({"do":"stores","free":-100})");
    film(10, 1);
    ASSERT_TRUE(client.turnUntil([this] { return countRequests("POST", 403) == 1; }));
    client.turnFor(500ms);
    film(2, 2);
    service.follow(R"({"do":"stores","free":10240})");
    client.speed = 20;
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 12));
    std::vector<int> cameras;
    for (const auto& frame : service.frames(FrameCommand::UPLOADED_FILE))
        cameras.push_back(frame["body"]["cameraId"].asInt());
    EXPECT_THAT(cameras, testing::ElementsAre(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 1, 2));
}

TEST_F(GoogleDriveStorageTest, ABrokenStreamLeavesARecording) {
    open(DRIVE_PLAN);
    pushGroups(0, 50'000);
    client.setTimeOfDay(5h);
    pushGroups(50'000, 52'000);
    EXPECT_TRUE(storage.discardRecordFile(CAMERA));
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    EXPECT_THAT(pictureTimes(stored()[0]), SizeIs(104));
    EXPECT_NEAR(static_cast<double>(notice(0)["endTime"].asInt64() - notice(0)["startTime"].asInt64()), 55'000, 5000);

    // A camera that comes and goes would make hundreds an hour.
    for (const std::uint32_t length : {14'000U, 14'000U, MINUTE + 14'000}) {
        ASSERT_TRUE(storage.openRecordFile(CAMERA, EncryptedCamera::makeHeader()));
        pushGroups(0, length);
        EXPECT_TRUE(storage.discardRecordFile(CAMERA));
    }
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 3));
    EXPECT_THAT(pictureTimes(stored()[1]), SizeIs(120));
    EXPECT_THAT(pictureTimes(stored()[2]), SizeIs(28));
}

TEST_F(GoogleDriveStorageTest, ADriveWithoutALimitIsNeverFull) {
    service.follow(R"({"do":"stores","free":null})");
    open(DRIVE_PLAN);
    pushGroups(0, MINUTE + 1);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    client.turnFor(1s);
    const std::size_t looks = countRequests("GET", 200);
    service.follow(R"({"do":"stores","refuse":[500]})");
    pushGroups(MINUTE + 2000, 2 * MINUTE + 1);
    ASSERT_TRUE(client.turnUntil([&] { return countRequests("GET", 200) > looks; }));
    client.turnFor(1s);
    EXPECT_EQ(countRequests("DELETE", 204), 0U);
}

TEST_F(GoogleDriveStorageTest, KeepsOtherRecordingsHere) {
    storage.setStorageLimit(1);
    open("home_30_const");
    pushGroups(0, 8000); // The clock is set back: a short one, which the service needn't know.
    pushGroups(0, 3 * MINUTE + 1, 15'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 3));
    EXPECT_THAT(stored(), IsEmpty());
    EXPECT_FALSE(notice(0).isMember("storageType"));

    const auto sizeOf = [this](const std::string& file) {
        return std::filesystem::file_size(home.path() + "storage/" + file);
    };
    std::uintmax_t size = 0;
    for (const std::string& file : files("storage"))
        size += sizeOf(file);
    EXPECT_LE(size, 1U << 20);
    EXPECT_GT(size, 1U << 19);
    const std::string name = std::ranges::max(files("storage"), {}, sizeOf);
    const auto whole = storage.readCacheFile(name, 0, 0);
    ASSERT_TRUE(whole.isFound);
    EXPECT_THAT(readPictureTimes(whole.data, AccountData::getInstance()->getServerKey()), SizeIs(120));
    EXPECT_EQ(storage.readCacheFile(name, 700, 8).data, whole.data.substr(700, 8));
    EXPECT_EQ(storage.readCacheFile(name, whole.fileSize, 8).data, "");
    EXPECT_FALSE(storage.readCacheFile("../cache/" + name, 0, 0).isFound);

    EXPECT_THAT(files("cache"), SizeIs(1));
    EXPECT_TRUE(storage.discardRecordFile(CAMERA));
    EXPECT_THAT(files("cache"), IsEmpty());
    EXPECT_FALSE(storage.discardRecordFile(CAMERA));
}

TEST_F(GoogleDriveStorageTest, AFullDiskLeavesNoBrokenRecording) {
    open("home_30_const");
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual{};
    ::getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full{100'000, usual.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &full);
    pushGroups(0, MINUTE + 1, 90'000);
    ::setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_THAT(files("storage"), IsEmpty());
    pushGroups(MINUTE + 2000, 2 * MINUTE + 4000, 90'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    EXPECT_THAT(files("storage"), SizeIs(1));
}

TEST_F(GoogleDriveStorageTest, RecordingsOfASignedOutAccountGoNowhere) {
    open(DRIVE_PLAN);
    service.follow(R"({"do":"stores","silent":true})");
    pushGroups(0, MINUTE + 1);
    ASSERT_TRUE(service.waitFor(isEvent("store"), 1, [this] { client.turn(); }));
    AccountData::getInstance()->clearSession();
    service.follow(R"({"do":"stores"})");
    EXPECT_FALSE(push(EncryptedCamera::makeKeyFrame(2 * MINUTE)));
    EXPECT_TRUE(client.turnUntil([this] { return files("googeldrivestorage").empty(); }));
    EXPECT_THAT(files("cache"), IsEmpty());
    EXPECT_THAT(stored(), IsEmpty());
}

TEST(GoogleDriveStorageStartTest, RemovesWhatEarlierRunsLeft) {
    const TemporaryHome home;
    WritablePath = home.path();
    const std::string old = home.write("cache/57_1.fm", "unfinished");
    home.write("cache/42-57clip.mp4", "just delivered by a camera");
    const timespec times[] = {{1'600'000'000, 0}, {1'600'000'000, 0}};
    ::utimensat(AT_FDCWD, old.c_str(), times, 0);
    const GoogleDriveStorage storage;
    EXPECT_FALSE(fileExists(old));
    EXPECT_TRUE(fileExists(home.path() + "cache/42-57clip.mp4"));
}

} // namespace
