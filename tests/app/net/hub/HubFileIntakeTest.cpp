#include "app/net/hub/HubFileIntake.h"

#include "app/net/account/SignInReply.h"
#include "engine/platform/headless/ManualClock.h"
#include "tests/support/AccountTest.h"
#include "tests/support/NetworkNamespace.h"

#include <gmock/gmock.h>

#include <csignal>
#include <filesystem>
#include <sys/resource.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;

class HubTest : public AccountTest {
protected:
    HubTest() {
        connect();
        signIn();
        std::filesystem::create_directory(cache());
        account().setAccountId(12);
        account().setFtpPassword("gull");
    }

    std::string cache() const { return m_home.path() + "cache/"; }

    /// What the hub tells next of itself.
    MYJson::Value readAnnouncement() {
        std::vector<SentFrame> frames;
        for (const auto end = std::chrono::steady_clock::now() + 10s;
             frames.empty() && std::chrono::steady_clock::now() < end;)
            frames = sentFrames();
        if (frames.size() != 1 || frames[0].command != FrameCommand::HUB_EDIT)
            ADD_FAILURE() << frames.size() << " frames";
        return frames.empty() ? MYJson::Value() : stringToJson(frames[0].body);
    }
    std::string readFtpUrl() { return jsonText(stringToJson(jsonText(readAnnouncement(), "parameters")), "ftpUrl"); }

    std::vector<std::string> cachedFiles() const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(cache()))
            if (entry.is_regular_file())
                names.push_back(entry.path().filename());
        return names;
    }
};

// ---- Clips

class FtpClipsTest : public HubTest {
protected:
    /// True when the clip has become one of the hub's.
    bool upload(const std::string& user, const std::string& password) {
        m_clips.onLogin(1, user, password);
        m_clips.onStoreBegin(1);
        m_clips.onData(1, "clip", 4);
        m_clips.onStoreEnd(1);
        m_clips.onClosed(1);
        return !m_clips.takeComplete().empty();
    }

    FtpClips m_clips{cache()};
};

TEST_F(FtpClipsTest, TakesUploadsOfTheAccountsCamerasOnly) {
    for (const char* user : {"12", "13-7", "12x-7", "12-7x", "-7", "12-", "", "99999999999999-7"})
        EXPECT_FALSE(upload(user, "gull")) << user;
    EXPECT_FALSE(upload("12-7", "crow"));
    EXPECT_THAT(cachedFiles(), IsEmpty());
    EXPECT_TRUE(upload("12-7", "gull"));
    EXPECT_THAT(cachedFiles(), ElementsAre("clip-1"));
    EXPECT_EQ(m_home.read("cache/clip-1"), "clip");
    EXPECT_THAT(sentFrames(), IsEmpty());
}

TEST_F(FtpClipsTest, NobodyGetsInWithoutAPassword) {
    account().clearSession();
    EXPECT_FALSE(upload("0-7", ""));
    EXPECT_THAT(cachedFiles(), IsEmpty());
}

TEST_F(FtpClipsTest, ALinkLeadsNowhere) {
    const std::string secret = m_home.write("secret", "secret");
    std::filesystem::create_symlink(secret, cache() + "clip-1");
    EXPECT_FALSE(upload("12-7", "gull"));
    EXPECT_EQ(m_home.read("secret"), "secret");
}

TEST_F(FtpClipsTest, EachClipOfAConnectionEndsWhenItsUploadBegins) {
    engine::ManualClock clock(engine::Clock::TimePoint(1'700'000'000s));
    m_clips.onLogin(1, "12-7", "gull");
    for (int i = 0; i < 2; ++i) {
        clock.advance(90'250ms);
        m_clips.onStoreBegin(1);
        clock.advance(5s);
        m_clips.onStoreEnd(1);
    }
    const std::vector<FtpClip> clips = m_clips.takeComplete();
    ASSERT_EQ(clips.size(), 2u);
    EXPECT_EQ(clips[0].endTime, 1'700'000'090'250);
    EXPECT_EQ(clips[1].endTime, 1'700'000'185'500);
    EXPECT_NE(clips[0].path, clips[1].path);
}

TEST_F(FtpClipsTest, AnUploadThatBreaksOffIsAnEvent) {
    m_clips.onLogin(1, "12-7", "gull");
    m_clips.onStoreBegin(1);
    m_clips.onStoreEnd(1);
    m_clips.onStoreBegin(1);
    m_clips.onData(1, "clip", 4);
    m_clips.onClosed(1);

    const std::vector<SentFrame> frames = sentFrames();
    ASSERT_EQ(frames.size(), 1u);
    EXPECT_EQ(frames[0].command, FrameCommand::EVENT_PRODUCE);
    EXPECT_EQ(frames[0].body, "{\"cameraId\":7,\"type\":1}\n");
    EXPECT_THAT(cachedFiles(), ElementsAre("clip-1"));
    EXPECT_EQ(m_clips.takeComplete().size(), 1u);
}

TEST_F(FtpClipsTest, AnUploadBelongsToTheSessionInWhichItsCameraSignedIn) {
    const int session = account().getSessionNumber();
    m_clips.onLogin(1, "12-7", "gull");
    account().clearSession();
    signIn();
    m_clips.onStoreBegin(1);
    m_clips.onStoreEnd(1);
    m_clips.onStoreBegin(1);
    m_clips.onClosed(1);
    EXPECT_THAT(sentCommands(), IsEmpty());
    EXPECT_THAT(m_clips.takeComplete(), ElementsAre(testing::Field(&FtpClip::session, session)));
}

TEST_F(FtpClipsTest, ACameraMaySendAnotherClipAfterABrokenOne) {
    m_clips.onLogin(1, "12-7", "gull");
    m_clips.onStoreBegin(1);
    m_clips.onStoreError(1);
    m_clips.onStoreBegin(1);
    m_clips.onStoreEnd(1);
    m_clips.onClosed(1);
    EXPECT_THAT(sentCommands(), ElementsAre(FrameCommand::EVENT_PRODUCE));
    EXPECT_EQ(m_clips.takeComplete().size(), 1u);
}

TEST_F(FtpClipsTest, AClipThatTheDiskDoesNotTakeIsAnEvent) {
    m_clips.onLogin(1, "12-7", "gull");
    m_clips.onStoreBegin(1);
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual = {};
    ::getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full = {5, usual.rlim_max};
    ::setrlimit(RLIMIT_FSIZE, &full);
    m_clips.onData(1, "clip", 4);
    m_clips.onData(1, "clip", 4);
    ::setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_THAT(cachedFiles(), IsEmpty()); // the others need its room
    m_clips.onData(1, "clip", 4);          // with a hole before it
    m_clips.onStoreEnd(1);
    EXPECT_THAT(sentCommands(), ElementsAre(FrameCommand::EVENT_PRODUCE));
    EXPECT_THAT(m_clips.takeComplete(), IsEmpty());
    EXPECT_THAT(cachedFiles(), IsEmpty());
}

// ---- The server

/// The usual port is the same for every hub on a machine.
class HubServerTest : private NetworkNamespace, public HubTest {};

TEST_F(HubServerTest, TheServiceLearnsWhereCamerasUploadTo) {
    account().setOwnHubInfo(R"({"hubInfo":{"id":13,"name":"Hall","parameters":"{\"siren\":1}"}})");
    account().setMode(3);
    sentFrames();
    SocketDelegate neighbour; // a program that uses the usual port
    const int taken = neighbour.listen("127.0.0.1", 12'101, 0);
    auto server = std::make_unique<FtpServer>();
    const FtpServer& running = *server;
    LinuxNetMgr::getInstance()->setFtpServer(std::move(server));

    const MYJson::Value hub = readAnnouncement();
    EXPECT_EQ(jsonInt(hub, "hubId"), 13);
    EXPECT_EQ(jsonText(hub, "name"), "Hall");
    const MYJson::Value parameters = stringToJson(jsonText(hub, "parameters"));
    EXPECT_EQ(jsonText(parameters, "ftpUrl"), "127.0.0.1:12102");
    EXPECT_EQ(jsonInt(parameters, "siren"), 1);

    neighbour.closeListenSocket(taken);
    EXPECT_EQ(readFtpUrl(), "127.0.0.1:12101");

    // A hub that was deleted and made anew, or another account's, has told nothing yet.
    account().setOwnHubInfo(R"({"hubInfo":{"id":14,"name":"Hall","parameters":""}})");
    EXPECT_EQ(readFtpUrl(), "127.0.0.1:12101");

    account().setMode(1);
    for (int i = 0; running.isRunning() && i < 500; ++i)
        std::this_thread::sleep_for(10ms);
    EXPECT_FALSE(running.isRunning());
}

TEST_F(HubServerTest, WhatOthersChangedWhileItWasAwayStays) {
    account().setOwnHubInfo(R"({"hubInfo":{"id":13,"name":"Hall","parameters":""}})");
    account().setMode(3);
    sentFrames();
    LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    connection->setFtpServer(std::make_unique<FtpServer>());
    m_server.read(); // what it tells of itself is lost with the connection

    connection->requestReconnect();
    while (connection->isLoggedIn() || connection->GetConnectState() != ConnectState::CONNECTED)
        std::this_thread::sleep_for(1ms);
    while (m_server.accept(0)) // the former sign-in was followed by a connection for media
        ;
    signIn();
    std::this_thread::sleep_for(1500ms); // in which it looks at its address
    EXPECT_THAT(sentCommands(), IsEmpty());

    takeModeInfo(stringToJson(R"({"hubInfo":{"id":13,"name":"Cellar","parameters":"{\"siren\":0}"}})"), account());
    const MYJson::Value hub = readAnnouncement();
    EXPECT_EQ(jsonText(hub, "name"), "Cellar");
    const MYJson::Value parameters = stringToJson(jsonText(hub, "parameters"));
    EXPECT_EQ(jsonText(parameters, "ftpUrl"), "127.0.0.1:12101");
    EXPECT_EQ(parameters["siren"], 0);

    const auto isKept = [&hub] {
        return account().getHubData()->getRecord().parameters == jsonText(hub, "parameters");
    };
    for (int i = 0; !isKept() && i < 500; ++i)
        std::this_thread::sleep_for(10ms);
    EXPECT_TRUE(isKept()) << "what is saved on the hub itself starts from its record";
}

} // namespace
