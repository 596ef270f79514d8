#include "tests/support/AccountTest.h"

#include "app/net/CameraData.h"
#include "app/net/HubData.h"

#include <functional>

using engine::UserDefault;

namespace {

class CameraDataTest : public AccountTest {
protected:
    void SetUp() override {
        connect();
        m_camera->parseCameraInfo(R"({"cameraInfo": {"id": 57, "name": "Phone", "password": "",
            "parameters": "{\"video_framerate\":15,\"is_live\":1,\"sound_detect\":0,\"alarm_mode\":3}"}})");
        m_first = sentFrames();
    }

    static std::string recordWith(const std::string& parameters, int id = 57) {
        MYJson::Value record;
        record["cameraInfo"]["id"] = id;
        record["cameraInfo"]["password"] = "secret";
        record["cameraInfo"]["parameters"] = parameters;
        return jsonToString(record);
    }

    /// Of the camera that a request carries.
    static MYJson::Value parameters(const SentFrame& frame) {
        return stringToJson(jsonText(stringToJson(frame.body), "parameters"));
    }

    CameraData* m_camera = account().getCameraData();
    std::vector<SentFrame> m_first;
};

TEST_F(CameraDataTest, CompletesWhatTheServerLeavesOpen) {
    const CameraRecord record = m_camera->getRecord();
    EXPECT_EQ(record.id, 57);
    EXPECT_TRUE(record.isOn());
    EXPECT_TRUE(record.parameters.detectsMotion);
    EXPECT_FALSE(record.parameters.detectsSound);
    EXPECT_EQ(record.username, "brindlecam");
    EXPECT_EQ(record.password.size(), 12u);
    EXPECT_EQ(m_camera->getAlarmMode(), 3);

    ASSERT_EQ(m_first.size(), 1u);
    EXPECT_EQ(m_first[0].command, FrameCommand::CAMERA_EDIT);
    EXPECT_EQ(m_first[0].destination, -1);
    const MYJson::Value sent = stringToJson(m_first[0].body);
    EXPECT_EQ(jsonInt(sent, "cameraId"), 57);
    EXPECT_EQ(jsonText(sent, "password"), record.password);
    EXPECT_EQ(jsonText(sent, "ip_address"), "127.0.0.1");
    EXPECT_EQ(jsonInt(parameters(m_first[0]), "video_framerate"), 15);
    EXPECT_EQ(jsonInt(parameters(m_first[0]), "video_bitrate"), 4);

    m_camera->parseCameraInfo(R"({"hubInfo": {}})");
    EXPECT_EQ(m_camera->getRecord().id, 57);
    EXPECT_TRUE(sentFrames().empty());
}

TEST_F(CameraDataTest, ChangingTheLensKeepsTheCameraOff) {
    m_camera->setLive(false);
    const std::vector<SentFrame> frames = sentFrames();
    ASSERT_EQ(frames.size(), 2u);
    EXPECT_EQ(frames[0].command, FrameCommand::CAMERA_EDIT);
    EXPECT_EQ(frames[0].destination, -1);
    EXPECT_EQ(frames[1].command, FrameCommand::CAMERA_CHANGED);
    EXPECT_EQ(frames[1].destination, -2);
    EXPECT_EQ(frames[0].body, frames[1].body);

    m_camera->setUseBackCamera(true);
    const std::vector<SentFrame> change = sentFrames();
    ASSERT_EQ(change.size(), 1u);
    EXPECT_EQ(jsonInt(parameters(change[0]), "use_back_camera"), 1);
    EXPECT_EQ(parameters(change[0])["is_live"], 0);
    EXPECT_FALSE(m_camera->getRecord().isOn());
}

TEST_F(CameraDataTest, WhatTheDeviceChoseHoldsUntilTheServiceHasIt) {
    m_camera->setLive(false);
    m_camera->setUseBackCamera(true);
    const std::string told = jsonText(stringToJson(sentFrames().back().body), "parameters");
    m_camera->setLive(true);
    m_camera->setLive(false);
    sentFrames(); // which the service never gets

    UserDefault::destroyInstance(); // the program starts anew
    CameraData restarted;
    for (const std::string& parameters : {std::string(R"({"is_live":1})"), told}) {
        SCOPED_TRACE(parameters);
        restarted.parseCameraInfo(recordWith(parameters));
        EXPECT_FALSE(restarted.getRecord().isOn());
        EXPECT_TRUE(restarted.getRecord().parameters.usesBackCamera);
        const std::vector<SentFrame> frames = sentFrames();
        ASSERT_EQ(frames.size(), 2U);
        EXPECT_EQ(CameraDataTest::parameters(frames[0])["is_live"], 0);
        EXPECT_EQ(CameraDataTest::parameters(frames[0])["use_back_camera"], 1);
        EXPECT_EQ(frames[1].command, FrameCommand::CAMERA_CHANGED) << "viewers took it for on";
        EXPECT_EQ(frames[1].body, frames[0].body);
    }

    restarted.setLive(false);
    MYJson::Value newer = parameters(sentFrames().front());
    newer["is_live"] = 1;
    restarted.parseCameraInfo(recordWith(jsonToString(newer)));
    EXPECT_TRUE(restarted.getRecord().isOn()) << "the service has heard of the choice, and of a newer one";
    EXPECT_EQ(sentCommands(), std::vector{FrameCommand::CAMERA_EDIT});
}

TEST_F(CameraDataTest, AChoiceEndsWithANewerEditTheSessionAndTheCamera) {
    constexpr char ON[] = R"({"is_live":1})";
    const struct {
        const char* name;
        std::function<void()> end;
        int camera = 57;
    } cases[] = {
        {"edit", [this] { m_camera->updateFromJson(R"({"cameraId":57,"parameters":"{\"is_live\":1}"})"); }},
        {"sign-out", [this] { m_camera->clear(); }},
        {"another camera", [] {}, 58},
    };
    for (const auto& [name, end, camera] : cases) {
        SCOPED_TRACE(name);
        m_camera->setLive(false);
        end();
        m_camera->parseCameraInfo(recordWith(ON, camera));
        EXPECT_TRUE(m_camera->getRecord().isOn());
        m_camera->parseCameraInfo(recordWith(ON));
        EXPECT_TRUE(m_camera->getRecord().isOn());
    }
}

TEST_F(CameraDataTest, RecordsTheLowestSizeUntilOneIsChosen) {
    m_camera->setVideoSizeLists({"1920:1080", "640", "640:480", "480:480"}, {});
    const std::vector<SentFrame> frames = sentFrames();
    ASSERT_EQ(frames.size(), 1u);
    const MYJson::Value sizes = parameters(frames[0]);
    EXPECT_EQ(sizes["backVideoSizes"].size(), 4u);
    EXPECT_EQ(jsonText(sizes, "back_video_size"), "640:480");
    EXPECT_EQ(jsonInt(sizes, "back_video_index"), 2);
    EXPECT_FALSE(sizes.isMember("front_video_size"));

    m_camera->setVideoSizeLists({"320:240"}, {});
    EXPECT_EQ(m_camera->getRecord().parameters.backVideo.size.get(), "640:480");
}

TEST(HubData, KeepsTheSirenSettingUntilTheServerSendsOne) {
    HubData hub;
    hub.parseHubInfo(R"({"hubInfo": {"id": 12, "name": "Hallway", "parameters": "{}"}})");
    EXPECT_TRUE(hub.isSirenOn());
    hub.updateFromInfo(R"({"info": {"id": 13, "name": "Hallway", "parameters": "{\"siren\":0}"}})");
    EXPECT_FALSE(hub.isSirenOn());
    hub.updateFromHubJson(R"({"id": 14, "name": "Cellar"})");
    EXPECT_FALSE(hub.isSirenOn());
    EXPECT_EQ(hub.getRecord().id, 13);
    EXPECT_EQ(hub.getName(), "Cellar");
    hub.updateFromInfo("{}");
    EXPECT_EQ(hub.getName(), "Cellar");
}

} // namespace
