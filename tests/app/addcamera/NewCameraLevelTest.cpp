#include "app/addcamera/NewCameraLevel.h"

#include "tests/support/ServiceProcess.h"
#include "tests/support/TestClient.h"

#include <gtest/gtest.h>

namespace {

using namespace std::chrono_literals;

class NewCameraLevelTest : public testing::Test {
protected:
    static void listCamera() {
        AccountData::getInstance()->upsertCamera(stringToJson(
            R"({"id":90,"name":"Shed","addr_id":31,"parameters":"{\"serial_number\":\"N-1\",\"e2ee_storage\":true}"})"));
    }

    TemporaryHome m_home;
    ServiceProcess m_service;
    TestClient m_client{m_home, m_service.address()};
};

TEST_F(NewCameraLevelTest, IsSetOnceTheCameraIsListed) {
    ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7"));
    setVideoLevelOnceListed("N-1", 1);
    setVideoLevelOnceListed("N-1", 2);
    m_client.speed = 10;
    m_client.turnFor(300ms);

    listCamera();
    ASSERT_TRUE(m_service.waitForFrame(FrameCommand::CAMERA_EDIT, 1, [this] { m_client.turn(); }));
    m_client.turnFor(300ms);
    ASSERT_EQ(m_service.frames(FrameCommand::CAMERA_EDIT).size(), 1U);
    const Json::Value frame = m_service.frames(FrameCommand::CAMERA_EDIT).front();
    EXPECT_EQ(frame["destination"], 31);
    EXPECT_EQ(frame["body"]["cameraId"], 90);
    EXPECT_EQ(jsonInt(stringToJson(jsonText(frame["body"], "parameters")), "video_level"), 2);
}

TEST_F(NewCameraLevelTest, IsForgottenWithTheSession) {
    ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7"));
    setVideoLevelOnceListed("N-1", 2);
    AccountData::getInstance()->clearSession();
    m_client.speed = 10;
    m_client.turnFor(300ms);
    ASSERT_TRUE(m_client.signIn("nora@lindqvist.example", "lighthouse7"));
    listCamera();
    m_client.turnFor(500ms);
    EXPECT_TRUE(m_service.frames(FrameCommand::CAMERA_EDIT).empty());
}

} // namespace
