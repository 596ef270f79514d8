#include "app/media/upload/LocalStorageB2Cache.h"

#include "app/net/account/SignIn.h"
#include "tests/app/media/upload/UploadTest.h"
#include "tests/support/AllocationCounter.h"

#include <barrier>
#include <chrono>
#include <utility>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

constexpr int S3 = 2;
constexpr int B2 = 3;

std::vector<std::uint32_t> everyHalfSecond(std::uint32_t from, std::uint32_t to) {
    std::vector<std::uint32_t> times;
    for (; from < to; from += 500)
        times.push_back(from);
    return times;
}

/// The test plays the hub: it feeds the cache, and hands it the service's replies.
class LocalStorageB2CacheTest : public UploadTest, public ovq::EventCustomDelegate {
protected:
    LocalStorageB2CacheTest() { ovq::EventCustonListenerManager::getInstance()->addListener(this); }
    ~LocalStorageB2CacheTest() override { ovq::EventCustonListenerManager::getInstance()->removeListener(this); }

    void onServerFrameEvent(EventCustonServerFrame* frame) override {
        if (frame->getCommand() != FrameCommand::GET_UPLOAD_ADDRESS)
            return;
        const MYJson::Value reply = stringToJson(frame->getBody());
        const std::string url = deadUrl.empty() ? jsonText(reply, "uploadUrl") : deadUrl;
        cache.setUploadUrl(frame->getSequence() + 1, "http://127.0.0.1:1/", "of another cache");
        cache.setUploadUrl(frame->getSequence(), url, jsonText(reply, "authorizationToken"));
    }

    void start(int storage, const std::string& plan) {
        AccountData::getInstance()->setRecordingStorage(storage);
        subscribe(plan);
        cache.setCameraId(CAMERA);
        cache.start(EncryptedCamera::makeHeader());
    }

    void push(const EncryptedCamera::Piece& piece) {
        const auto start = std::chrono::steady_clock::now();
        cache.pushFrame(piece.isKeyFrame, piece.time, piece.bytes, isMoving);
        longestPush = std::max(longestPush, std::chrono::steady_clock::now() - start);
    }
    /// A key frame and what follows it until the next one, two seconds later.
    void pushGroup(std::uint32_t time, std::size_t keyFrameSize = 40) {
        push(EncryptedCamera::makeKeyFrame(time, keyFrameSize));
        for (const auto& piece : EncryptedCamera::makeRun(time))
            push(piece);
        client.skip(2s);
    }
    void pushGroups(std::uint32_t from, std::uint32_t to) {
        for (; from < to; from += 2000)
            pushGroup(from);
    }

    bool waitForUpload() {
        return client.turnUntil([this] { return !cache.isUploading(); });
    }
    void loseService() {
        service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
        service.follow(R"({"do":"drop","server":"application"})");
        ASSERT_TRUE(client.turnUntil([] { return !isConnected(); }));
    }
    static bool isConnected() { return LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED; }

    std::string deadUrl;
    bool isMoving = false;
    std::chrono::steady_clock::duration longestPush{};
    LocalStorageB2Cache cache;
};

class RecordedHourTest : public LocalStorageB2CacheTest, public testing::WithParamInterface<int> {};

TEST_P(RecordedHourTest, ReachesTheStorageWithoutAGap) {
    signIn();
    start(GetParam(), "home_30_const");
    EXPECT_TRUE(cache.haveSchedule());
    constexpr std::uint32_t MINUTE = 60'000;
    for (std::uint32_t minute = 0; minute < 60; ++minute) {
        pushGroups(minute * MINUTE, (minute + 1) * MINUTE);
        ASSERT_TRUE(waitForUpload()) << minute; // of the one before
    }
    push(EncryptedCamera::makeKeyFrame(60 * MINUTE));
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 60));

    const auto files = stored();
    ASSERT_THAT(files, SizeIs(60));
    for (std::uint32_t minute = 0; minute < 60; ++minute) {
        EXPECT_EQ(pictureTimes(files[minute]), everyHalfSecond(minute * MINUTE, (minute + 1) * MINUTE)) << minute;
        EXPECT_EQ(notice(minute)["endTime"].asInt64() - notice(minute)["startTime"].asInt64(), MINUTE);
        if (minute > 0)
            EXPECT_LE(notice(minute)["startTime"].asInt64() - notice(minute - 1)["endTime"].asInt64(), 1000);
    }

    const Json::Value first = notice(0);
    EXPECT_EQ(first["cameraId"], CAMERA);
    EXPECT_EQ(first["fileName"], GetParam() == B2 ? files[0]["id"] : files[0]["name"]);
    EXPECT_EQ(first["storageType"], GetParam() == B2 ? "B2" : "S3Local");
    EXPECT_EQ(first["expired_time"].asInt64() - first["startTime"].asInt64(), 30 * 24 * 3'600'000LL);
    EXPECT_EQ(first["event_time"], 0);
    EXPECT_THAT(files[0]["name"].asString(), testing::StartsWith(GetParam() == B2 ? "30d/57_" : "30d/home+42@"));
    EXPECT_THAT(failures(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Storages, RecordedHourTest, testing::Values(S3, B2));

TEST_F(LocalStorageB2CacheTest, KeepsWhatCameBeforeAMovementAndTheEvent) {
    signIn();
    start(B2, "motion_7");
    pushGroups(0, 20'000);
    push(EncryptedCamera::makeKeyFrame(20'000));
    isMoving = true;
    for (const auto& piece : EncryptedCamera::makeRun(20'000))
        push(piece);
    client.skip(2s);
    pushGroup(22'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    ASSERT_TRUE(waitForUpload());
    pushGroups(24'000, 40'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 1));
    EXPECT_TRUE(isMoving);
    push(EncryptedCamera::makeKeyFrame(40'000));
    EXPECT_FALSE(isMoving);
    isMoving = true; // again, at once
    for (const auto& piece : EncryptedCamera::makeRun(40'000))
        push(piece);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 2));
    ASSERT_TRUE(waitForUpload());

    const auto files = stored();
    ASSERT_THAT(files, SizeIs(2));
    EXPECT_EQ(pictureTimes(files[0]), everyHalfSecond(12'000, 22'000));
    EXPECT_EQ(pictureTimes(files[1]), everyHalfSecond(22'000, 40'000));
    EXPECT_EQ(notice(1)["event_time"], notice(1)["startTime"]);
    EXPECT_GT(notice(0)["event_time"].asInt64(), notice(0)["startTime"].asInt64());

    pushGroups(42'000, 52'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 3));
    EXPECT_EQ(pictureTimes(stored()[2]), everyHalfSecond(40'000, 50'000));
}

TEST_F(LocalStorageB2CacheTest, AnEventIsNotLostForWhatCameBeforeTheNext) {
    signIn();
    start(S3, "motion_7");
    for (std::uint32_t time = 0; time < 40'000; time += 2000) { // before there is access to the storage
        isMoving = true;
        pushGroup(time);
    }
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 2));
    ASSERT_TRUE(waitForUpload());
    ASSERT_THAT(stored(), SizeIs(2));
    EXPECT_EQ(pictureTimes(stored()[0]), everyHalfSecond(0, 10'000));
    EXPECT_EQ(pictureTimes(stored()[1]), everyHalfSecond(10'000, 28'000));
}

TEST_F(LocalStorageB2CacheTest, KnowsWithoutAMovementWhetherItRecords) {
    const struct {
        const char* change;
        std::function<void()> make;
        bool isRecording;
    } cases[] = {
        {"the plan comes", [] { subscribe("motion_7"); }, true},
        {"an outage", [this] { loseService(); }, false},
        {"its end",
         [this] {
             service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
             ASSERT_TRUE(client.turnUntil(isConnected));
         },
         true},
        {"the plan goes", [] { AccountData::getInstance()->parseSubscriptions("{}"); }, false},
        {"another plan", [] { subscribe("home_30_const"); }, true},
    };
    signIn();
    cache.setCameraId(CAMERA);
    cache.start(EncryptedCamera::makeHeader());
    std::uint32_t time = 0;
    for (const auto& [change, make, isRecording] : cases) {
        make();
        pushGroup(time += 2000);
        EXPECT_EQ(cache.haveSchedule(), isRecording) << change;
    }
}

TEST(LocalStorageB2Cache, ManyMayStopAtOnce) {
    constexpr int CAMERAS = 16;
    std::barrier end(CAMERAS);
    std::vector<std::jthread> threads;
    for (int i = 0; i < CAMERAS; ++i)
        threads.emplace_back([&end] {
            LocalStorageB2Cache cache;
            end.arrive_and_wait();
            cache.stop();
        });
}

TEST_F(LocalStorageB2CacheTest, ABrokenStreamLeavesARecording) {
    constexpr std::size_t KEY_FRAME = 1'000'000;
    signIn();
    start(S3, "home_30_const");
    for (std::uint32_t time = 0; time < 12'000; time += 2000)
        pushGroup(time, KEY_FRAME);
    client.skip(10s); // in which the camera sends nothing any more
    cache.endStream();
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    EXPECT_EQ(pictureTimes(stored()[0]), everyHalfSecond(0, 12'000));
    EXPECT_NEAR(static_cast<double>(notice(0)["endTime"].asInt64() - notice(0)["startTime"].asInt64()), 11'000, 1500);

    // What came before a movement is there when the camera is torn down; so is he who did it, however long it took him.
    subscribe("motion_7");
    const std::pair<std::uint32_t, std::uint32_t> lastRecordings[] = {{10'000, 18'000}, {28'000, 32'000}};
    for (const auto& [first, last] : lastRecordings) { // key frames
        cache.start(EncryptedCamera::makeHeader());
        for (std::uint32_t time = 0; time < last; time += 2000) {
            isMoving = time >= 10'000;
            pushGroup(time, KEY_FRAME);
            ASSERT_TRUE(waitForUpload());
        }
        push(EncryptedCamera::makeKeyFrame(last, KEY_FRAME));
        client.skip(8s);
        for (const auto& piece : EncryptedCamera::makeRun(last))
            push(piece);
        const std::size_t before = stored().size();
        cache.endStream();
        ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, before + 1));
        EXPECT_EQ(pictureTimes(stored()[before]), everyHalfSecond(first, last + 2000));
        EXPECT_GE(notice(before)["endTime"].asInt64() - notice(before)["startTime"].asInt64(), last + 7000 - first);
    }
}

TEST_F(LocalStorageB2CacheTest, ARecordingLastsNoLongerThoughTheTimeOfDayIsSet) {
    constexpr std::uint32_t LENGTH = 12'000;
    const std::function<void()> ends[] = {
        [this] { cache.endStream(); },
        [this] { push(EncryptedCamera::makeKeyFrame(0)); }, // The camera's clock was set back.
    };
    signIn();
    start(S3, "home_30_const");
    std::size_t count = 0;
    for (const auto& end : ends)
        for (const auto change : {5h, -5h}) {
            cache.start(EncryptedCamera::makeHeader());
            for (std::uint32_t time = 0; time < LENGTH; time += 2000) {
                if (time == LENGTH / 2)
                    client.setTimeOfDay(change);
                pushGroup(time, 1'000'000);
            }
            end();
            ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, ++count));
            const Json::Value recording = notice(count - 1);
            const auto duration = recording["endTime"].asInt64() - recording["startTime"].asInt64();
            EXPECT_GE(duration, LENGTH - 2000) << change.count();
            EXPECT_LE(duration, LENGTH + 20'000) << change.count();
        }
}

TEST_F(LocalStorageB2CacheTest, OddStreamsLoseNothingThatCanBeKept) {
    signIn();
    start(B2, "home_30_const");
    pushGroup(10'000);
    pushGroup(12'000);
    pushGroup(12'600); // A second has one key frame. This one goes, with all that depends on it.
    pushGroup(14'000);
    pushGroup(12'000); // The clock was set back.
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    ASSERT_TRUE(waitForUpload());
    for (std::uint32_t time = 14'000; time <= 20'000; time += 2000)
        pushGroup(time, 3'000'000); // Three of them are enough for a recording.
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 2));

    EXPECT_EQ(pictureTimes(stored()[0]), everyHalfSecond(10'000, 16'000));
    EXPECT_EQ(pictureTimes(stored()[1]), everyHalfSecond(12'000, 20'000));
    EXPECT_EQ(notice(1)["startTime"], notice(0)["endTime"]);
}

/// For each storage.
class UploadTroubleTest : public RecordedHourTest {
protected:
    /// Until the cache has access to the storage.
    void begin() {
        signIn();
        start(GetParam(), "home_30_const");
        ASSERT_TRUE(waitForReply(GetParam() == B2 ? FrameCommand::GET_UPLOAD_ADDRESS : FrameCommand::IAM_GET_KEY));
    }
    /// Ends a recording, and lets no time pass.
    void cutAt(std::uint32_t time) { push(EncryptedCamera::makeKeyFrame(time)); }
    /// The rest of the minute that a cut has begun.
    void fillMinute(std::uint32_t time) {
        for (const auto& piece : EncryptedCamera::makeRun(time))
            push(piece);
        pushGroups(time + 2000, time + 60'000);
    }
    void regainService() {
        service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
        ASSERT_TRUE(waitForReply(FrameCommand::USER_RELOGIN));
        AccountData::getInstance()->setRecordingStorage(GetParam()); // the reply names the household's own
    }
    /// The store has those minutes and no other, in that order, and the service knows of them.
    void expectOnlyMinutes(const std::vector<std::uint32_t>& minutes) {
        ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, minutes.size()));
        ASSERT_TRUE(waitForUpload());
        const auto files = stored();
        ASSERT_THAT(files, SizeIs(minutes.size()));
        for (std::size_t i = 0; i < files.size(); ++i)
            EXPECT_EQ(pictureTimes(files[i]), everyHalfSecond(minutes[i], minutes[i] + 60'000));
    }
    std::size_t countTries() const { return service.entries(isEvent("store")).size(); }
};

TEST_P(UploadTroubleTest, TheLatestRecordingWaitsForTheOneOnItsWay) {
    signIn();
    start(GetParam(), "home_30_const");
    pushGroups(0, 182'000); // before there is access to the storage
    expectOnlyMinutes({0, 120'000});
}

TEST_P(UploadTroubleTest, ARefusedRecordingIsTriedAgainAfterAPause) {
    begin();
    service.follow(R"({"do":"stores","refuse":[503,503]})");
    client.speed = 0;
    pushGroups(0, 60'000);
    cutAt(60'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::NET_ERROR));
    client.turnFor(500ms);
    EXPECT_EQ(countTries(), 1u);
    client.speed = 5;
    expectOnlyMinutes({0});
}

TEST_P(UploadTroubleTest, ARefusedRecordingLetsTheNextHaveItsTurn) {
    signIn();
    service.follow(R"({"do":"stores","refuse":[503]})");
    start(GetParam(), "home_30_const");
    pushGroups(0, 122'000); // before there is access to the storage
    expectOnlyMinutes({60'000, 0});
}

TEST_P(UploadTroubleTest, RefusedAccessIsAskedForAgain) {
    begin();
    service.follow(R"({"do":"stores","expire":true})");
    pushGroups(0, 62'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::NET_ERROR));
    EXPECT_EQ(failures()[0], GetParam() == B2 ? "B2 file Upload上传失败 Token 过期 cameraId:57"
                                              : "S3 file Upload上传失败 error code :403 cameraId:57");
    ASSERT_TRUE(waitForReply(GetParam() == B2 ? FrameCommand::GET_UPLOAD_ADDRESS : FrameCommand::IAM_GET_KEY, 2));
    client.speed = 10;
    expectOnlyMinutes({0});
}

TEST_P(UploadTroubleTest, AFailedRecordingGivesWayWhenAnotherWaits) {
    begin();
    refuseAll();
    pushGroups(0, 60'000);
    cutAt(60'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::NET_ERROR));
    // Also in the middle of a try.
    service.follow(R"({"do":"stores","silent":true})");
    fillMinute(60'000);
    const auto isUnanswered = [](const Json::Value& entry) {
        return entry["event"] == "store" && entry["status"] == 0;
    };
    ASSERT_TRUE(service.waitFor(isUnanswered, 1, [this] { client.turn(); }));
    service.follow(R"({"do":"stores"})");
    cutAt(120'000);
    fillMinute(120'000);
    cutAt(180'000);
    expectOnlyMinutes({60'000, 120'000});
}

TEST_P(UploadTroubleTest, TheTriesEndWithThePlan) {
    begin();
    refuseAll();
    pushGroups(0, 60'000);
    cutAt(60'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::NET_ERROR));
    AccountData::getInstance()->parseSubscriptions(R"({"status":1,"list":[]})");
    EXPECT_TRUE(waitForUpload());
}

TEST_P(UploadTroubleTest, ARecordingThatEndsWhileTheServiceIsAwayArrives) {
    begin();
    loseService();
    pushGroups(0, 62'000);
    regainService();
    expectOnlyMinutes({0});
}

TEST_P(UploadTroubleTest, ATryThatHangsSinceAnOutageGivesWayWhenAnotherWaits) {
    begin();
    service.follow(R"({"do":"stores","silent":true})");
    loseService();
    pushGroups(0, 60'000);
    cutAt(60'000);
    fillMinute(60'000);
    ASSERT_TRUE(service.waitFor(isEvent("store"), 1, [this] { client.turn(); }));
    service.follow(R"({"do":"stores"})");
    regainService();
    cutAt(120'000);
    fillMinute(120'000);
    cutAt(180'000);
    expectOnlyMinutes({60'000, 120'000});
}

TEST_P(UploadTroubleTest, WithoutServiceAndAccessTheLatestRecordingsWait) {
    signIn();
    loseService();
    start(GetParam(), "home_30_const");
    pushGroups(0, 182'000);
    regainService();
    expectOnlyMinutes({60'000, 120'000});
}

TEST_P(UploadTroubleTest, APauseHoldsUpNeitherTheEndNorASignOut) {
    begin();
    refuseAll();
    client.speed = 0; // no pause ever ends
    pushGroups(0, 122'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::NET_ERROR));
    client.turnFor(200ms);
    EXPECT_TRUE(cache.isUploading());
    const auto before = OwnTimeClock::now();
    cache.stop();
    EXPECT_LT(OwnTimeClock::now() - before, 1s);
    EXPECT_FALSE(cache.isUploading());

    client.speed = 1;
    const std::size_t failed = failures().size();
    start(GetParam(), "home_30_const");
    pushGroups(0, 122'000);
    ASSERT_TRUE(waitForFrame(FrameCommand::NET_ERROR, failed + 1));
    signOff();
    EXPECT_TRUE(waitForUpload());
}

TEST_P(UploadTroubleTest, ARecordingThatTravelsIsInMemoryOnce) {
    constexpr std::size_t KEY_FRAME = 1'000'000;
    begin();
    service.follow(R"({"do":"stores","silent":true})");
    const std::size_t before = AllocationCounter::getBytes();
    for (std::uint32_t time = 0; time < 16'000; time += 2000)
        pushGroup(time, KEY_FRAME);
    cache.endStream();
    ASSERT_TRUE(service.waitFor(isEvent("store"), 1, [this] { client.turn(); }));
    // Twice would be 18 and more. A libcurl with GnuTLS takes 3 for the authorities that it trusts.
    EXPECT_LT(AllocationCounter::getBytes() - before, 16 * KEY_FRAME);
}

INSTANTIATE_TEST_SUITE_P(Storages, UploadTroubleTest, testing::Values(S3, B2));

TEST_F(LocalStorageB2CacheTest, ADeadAddressCostsNoRecording) {
    deadUrl = "http://127.0.0.1:1/";
    signIn();
    start(B2, "home_30_const");
    ASSERT_TRUE(waitForReply(FrameCommand::GET_UPLOAD_ADDRESS));
    deadUrl = "http://nobody.invalid/";
    pushGroups(0, 62'000);
    ASSERT_TRUE(waitForReply(FrameCommand::GET_UPLOAD_ADDRESS, 2));
    deadUrl = "";
    ASSERT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE));
    EXPECT_THAT(failures(), ElementsAre("B2 file Upload上传失败 error code : cameraId:57",
                                        "B2 file Upload上传失败 error code :000 cameraId:57"));
    EXPECT_EQ(pictureTimes(stored().at(0)), everyHalfSecond(0, 60'000));
}

TEST_F(LocalStorageB2CacheTest, ARefusedRecordingKeepsItsPauseWhileOthersArrive) {
    signIn();
    service.follow(R"({"do":"stores","refuse":[503]})");
    start(S3, "home_30_const");
    pushGroups(0, 122'000); // before there is access to the storage
    ASSERT_TRUE(waitForReply(FrameCommand::IAM_GET_KEY));
    client.speed = 0; // no pause ever ends
    ASSERT_TRUE(service.waitFor(isEvent("stored"), 1, [this] { client.turn(); }));
    client.turnFor(500ms);
    EXPECT_EQ(service.entries(isEvent("store")).size(), 2u);
    client.speed = 1;
    EXPECT_TRUE(waitForFrame(FrameCommand::UPLOADED_FILE, 2));
}

TEST_F(LocalStorageB2CacheTest, ASilentStorageHoldsUpNobody) {
    signIn();
    for (const int storage : {B2, S3}) {
        service.follow(R"({"do":"stores","silent":true})");
        start(storage, "home_30_const");
        const std::size_t before = service.entries(isEvent("store")).size();
        pushGroups(0, 62'000);
        ASSERT_TRUE(service.waitFor(isEvent("store"), before + 1, [this] { client.turn(); }));
        pushGroups(62'000, 600'000);

        const auto start = std::chrono::steady_clock::now();
        cache.stop();
        EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
        EXPECT_LT(longestPush, 1s);
    }
    EXPECT_THAT(service.frames(FrameCommand::UPLOADED_FILE), IsEmpty());
    EXPECT_THAT(failures(), IsEmpty());
}

TEST_F(LocalStorageB2CacheTest, NothingGoesToTheFormerAccount) {
    signIn();
    for (const int storage : {B2, S3}) {
        start(storage, "home_30_const");
        const std::size_t before = stored().size();
        pushGroups(0, 62'000);
        ASSERT_TRUE(service.waitFor(isEvent("stored"), before + 1, [this] { client.turn(); }));
        const int formerAccount = AccountData::getInstance()->getAccountId();
        EXPECT_EQ(stored().back()["account"], formerAccount);

        pushGroups(62'000, 120'000);
        signOff();
        const std::string email = "new" + std::to_string(storage) + "@lindqvist.example";
        MYJson::Value registration;
        registration["email"] = email;
        registration["password"] = "mooring";
        registration["timezone"] = "Europe/Stockholm";
        TestClient::request(FrameCommand::REGISTER, registration, FRAME_RSA);
        signIn(email, "mooring");
        AccountData::getInstance()->setRecordingStorage(storage);
        subscribe("home_30_const");
        ASSERT_NE(AccountData::getInstance()->getAccountId(), formerAccount);
        pushGroups(120'000, 184'000);
        ASSERT_TRUE(service.waitFor(isEvent("stored"), before + 2, [this] { client.turn(); }));
        const Json::Value last = stored().back();
        EXPECT_EQ(last["account"], AccountData::getInstance()->getAccountId());
        EXPECT_EQ(pictureTimes(last), everyHalfSecond(120'000, 180'000));
        cache.stop();
    }
}

} // namespace
