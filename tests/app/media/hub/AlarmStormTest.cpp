#include "app/media/hub/RecordCameraFtpFile.h"
#include "tests/support/ClipFile.h"
#include "tests/support/FtpCamera.h"
#include "tests/support/NetworkNamespace.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TestClient.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <map>
#include <set>
#include <thread>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr int PORT = 12'101;
constexpr int CAMERAS = 16;
constexpr int FIRST_CAMERA = 1000; // nobody's, so that only this test has clips of them

/// The program as a hub.
class Hub : public TestClient {
public:
    using TestClient::TestClient;

    void recordClip(const std::string& path, int cameraId, std::int64_t endTime, int session) override {
        RecordCameraFtpFile::record(path, cameraId, endTime, session);
    }
};

/// How an upload ends.
enum class End { USUAL, CLOSED, TORN, SILENT };

class AlarmStormTest : private NetworkNamespace, public testing::Test {
protected:
    AlarmStormTest() {
        writeClip(m_home.path() + "clip.mp4", "mp4", CameraStream({.pictures = 25}));
        m_clip = m_home.read("clip.mp4");
    }

    void becomeHub() {
        ASSERT_TRUE(m_hub.signIn("nora@lindqvist.example", "lighthouse7"));
        AccountData::getInstance()->setStreamKey("0123456789abcdef");
        AccountData::getInstance()->setMode(3);
        auto server = std::make_unique<FtpServer>();
        server->setPatience({.upload = 3s});
        LinuxNetMgr::getInstance()->setFtpServer(std::move(server));
        ASSERT_TRUE(m_hub.turnUntil([] { return LinuxNetMgr::getInstance()->getFtpServer()->isRunning(); }));
    }

    /// All cameras at once. Gives the number of those that got in.
    int raiseAlarms(int round) {
        std::atomic<int> done = 0;
        std::atomic<int> served = 0;
        std::vector<std::jthread> cameras;
        for (int i = 0; i < CAMERAS; ++i)
            cameras.emplace_back([&, i] {
                const int turn = i + round;
                served += upload(FIRST_CAMERA + i, turn % 4 == 0 ? static_cast<End>(1 + turn / 4 % 3) : End::USUAL);
                ++done;
            });
        EXPECT_TRUE(m_hub.turnUntil([&] { return done == CAMERAS; }, 60s));
        return served;
    }

    /// The connections are lost, nobody answers for a while, and the key is another one afterwards.
    void restartService() {
        m_service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
        m_service.follow(R"({"do":"new key","server":"application"})");
        m_service.follow(R"({"do":"drop","server":"application"})");
    }
    void endRestart() { m_service.follow(R"({"do":"behave","server":"application","manner":"usual"})"); }

    /// By camera.
    struct Arrived {
        std::map<int, std::set<std::int64_t>> clips; // by their ends, for one may come twice
        std::map<int, int> events;

        std::size_t count(int camera) { return clips[camera].size() + static_cast<std::size_t>(events[camera]); }
    };

    Arrived findArrived() const {
        struct Upload {
            MYJson::Value notice;
            int pieces = 0;
        };
        std::map<std::pair<int, int>, Upload> uploads; // by connection and number
        Arrived arrived;
        for (const auto& frame : m_service.frames(FrameCommand::EVENT_PRODUCE))
            ++arrived.events[frame["body"]["cameraId"].asInt()];
        for (const auto& frame : m_service.frames(FrameCommand::RECORDED_FILE)) {
            const std::string body =
                frame.isMember("hex") ? hexToBytes(frame["hex"].asString()) : frame["text"].asString();
            const auto number = [&body](std::size_t at) {
                return static_cast<unsigned char>(body[at]) << 8 | static_cast<unsigned char>(body[at + 1]);
            };
            Upload& upload = uploads[{frame["connection"].asInt(), number(0)}];
            if (number(2) == 0)
                upload.notice = stringToJson(body.substr(4));
            else if (++upload.pieces == jsonInt(upload.notice, "totle"))
                arrived.clips[jsonInt(upload.notice, "cameraId")].insert(jsonInt64(upload.notice, "endTime"));
        }
        return arrived;
    }

    TemporaryHome m_home;
    ServiceProcess m_service;
    Hub m_hub{m_home, m_service.address()};

private:
    bool upload(int camera, End end) const {
        const LoopbackClient control(PORT);
        const AccountData& account = *AccountData::getInstance();
        control.write("USER " + std::to_string(account.getAccountId()) + '-' + std::to_string(camera) + "\r\nPASS " +
                      account.getFtpPassword() + "\r\n");
        readFtpReply(control);
        readFtpReply(control);
        if (!readFtpReply(control).starts_with("230 "))
            return false;
        const LoopbackClient data(openFtpUpload(control));
        control.write("STOR alarm.mp4\r\n");
        if (!readFtpReply(control).starts_with("125 "))
            return false;
        data.write(end == End::USUAL ? m_clip : m_clip.substr(0, m_clip.size() / 2));
        if (end == End::SILENT) {
            control.read(1000, 20'000); // until the hub has had enough
        } else if (end == End::TORN) {
            std::this_thread::sleep_for(100ms);
            data.tearOff();
            control.tearOff();
        } else if (end == End::USUAL) {
            data.finish();
            return readFtpReply(control).starts_with("226 ");
        }
        return true;
    }

    std::string m_clip;
};

/// BRINDLEMAR_ALARMS gives another number of alarms than the usual ten.
TEST_F(AlarmStormTest, EachClipArrivesOrBecomesAnEvent) {
    const char* wanted = std::getenv("BRINDLEMAR_ALARMS");
    const int alarms = wanted ? std::atoi(wanted) : 10;
    becomeHub();
    for (int round = 0; round < alarms; ++round) {
        const bool restarts = round == alarms / 3 || round == alarms * 2 / 3;
        if (restarts)
            restartService();
        EXPECT_EQ(raiseAlarms(round), CAMERAS) << round;
        if (restarts)
            endRestart();
    }

    const auto hasAll = [&] {
        m_hub.turnFor(500ms);
        Arrived arrived = findArrived();
        for (int i = 0; i < CAMERAS; ++i)
            if (arrived.count(FIRST_CAMERA + i) < static_cast<std::size_t>(alarms))
                return false;
        return true;
    };
    EXPECT_TRUE(m_hub.turnUntil(hasAll, 120s));

    Arrived arrived = findArrived();
    std::size_t clips = 0;
    int events = 0;
    for (int i = 0; i < CAMERAS; ++i) {
        clips += arrived.clips[FIRST_CAMERA + i].size();
        events += arrived.events[FIRST_CAMERA + i];
    }
    std::printf("%d clips were sent: %zu arrived, %d became events\n", CAMERAS * alarms, clips, events);
}

} // namespace
