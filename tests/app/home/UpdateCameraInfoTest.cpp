#include "app/home/UpdateCameraInfo.h"

#include "app/foundation/LangText.h"
#include "app/net/VideoAddress.h"
#include "app/phonecam/HubLayout.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListView.h"
#include "tests/support/HomeTest.h"
#include "tests/support/LocalNetwork.h"
#include "tests/support/UPnPGateway.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

constexpr int GARDEN = 63; // a camera of the hub "Hallway"
constexpr int GREENHOUSE = 64;

class UpdateCameraInfoTest : public HomeTest {
protected:
    /// Lets the camera be another one, from now on.
    void setCamera(const std::string& info) {
        ASSERT_EQ(service.follow(answerTo(FrameCommand::CAMERA_GET, R"("change":{"info":)" + info + "}")), 0);
    }
    /// One that the service reaches through the home's router.
    void setCameraBehindRouter(const MYJson::Value& parameters) {
        MYJson::Value info;
        info["type"] = 0;
        info["hub_id"] = -1;
        info["parameters"] = jsonToString(parameters);
        setCamera(jsonToString(info));
    }

    void open(SettingsOpener opener = SettingsOpener::LIVE_VIEW) {
        openCameraSettings(account->getCameraById(GARDEN), opener);
        waitForRows();
    }
    void waitForRows() {
        ASSERT_TRUE(waitForText("Video address"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    }

    void tapBack() {
        tap({54, 1059});
        host().refresh(2);
    }

    void edit(const std::string& row, const std::string& text) {
        const auto isEditing = [this] { return surface().getEditedField() != nullptr; };
        const auto before = screen()->getChildrenCount();
        tapText(row);
        ASSERT_TRUE(turnUntil(isEditing));
        HeadlessTextField* field = surface().getEditedField();
        field->select(0, static_cast<int>(field->getText().size()));
        field->type(text);
        field->pressReturn();
        ASSERT_TRUE(turnUntil([before] { return screen()->getChildrenCount() == before; }));
    }

    /// Taps "Done" and gives what the service receives, with the parameters as an object.
    MYJson::Value save() {
        const std::size_t count = service.frames(FrameCommand::CAMERA_EDIT).size();
        tapText("Done");
        EXPECT_TRUE(service.waitForFrame(FrameCommand::CAMERA_EDIT, count + 1, [this] { host().refresh(); }));
        MYJson::Value request = service.frames(FrameCommand::CAMERA_EDIT).back()["body"];
        request["parameters"] = stringToJson(jsonText(request, "parameters"));
        return request;
    }
};

TEST_F(UpdateCameraInfoTest, SavesWhatTheUserHasChanged) {
    signIn();
    open();
    const MYJson::Value stored = stringToJson(account->getCameraById(GARDEN).parameters.toText());
    EXPECT_TRUE(isShown("Hallway"));
    EXPECT_FALSE(isShown("Public IP address"));
    edit("Camera Name", "Orchard");
    edit("Video Port", "8554");
    edit("Video address", "/live/sub");
    tapText("Motion Alert");
    tapText("None");
    ASSERT_TRUE(turnUntil([] { return !isShown("Motion and Sound"); }));
    const MYJson::Value request = save();

    MYJson::Value expected;
    expected["cameraId"] = GARDEN;
    expected["name"] = "Orchard";
    expected["mac_address"] = "";
    expected["username"] = "admin";
    expected["password"] = "rhubarb-and-rain";
    expected["http_port"] = 0;
    expected["type"] = 2;
    expected["hub_id"] = 12;
    expected["ip_address"] = "127.0.0.63";
    expected["rtsp_port"] = 8554;
    expected["parameters"] = stored;
    MYJson::Value& parameters = expected["parameters"];
    parameters["cameraPort"] = 8554;
    parameters["videoAddress"] = "/live/sub";
    parameters["video_url"] = "/live/sub";
    parameters["alarm_mode"] = 0;
    parameters["IsOvertrunCamera"] = false;
    parameters["recording_type"] = "N/A";
    EXPECT_EQ(request, expected);
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
    EXPECT_TRUE(waitForText("Orchard"));
}

TEST_F(UpdateCameraInfoTest, ANewPasswordGetsIntoTheVideoAddress) {
    signIn();
    CameraParameters stored;
    stored.videoProtocol = "http";
    setVideoAddress(stored, "/video?user=[USERNAME]&pwd=[PASSWORD]", "admin", "rhubarb-and-rain");
    EXPECT_EQ(stored.videoAddress.get(), "/video?user=admin&pwd=rhubarb-and-rain");
    MYJson::Value info;
    info["parameters"] = stored.toText();
    setCamera(jsonToString(info));
    open();
    edit("Password", "peas & beans");
    const MYJson::Value parameters = save()["parameters"];
    EXPECT_EQ(parameters["videoAddress"], "/video?user=admin&pwd=peas%20%26%20beans");
    EXPECT_EQ(parameters["video_url"], parameters["videoAddress"]);
}

TEST_F(UpdateCameraInfoTest, TheServiceTakesTheWayThroughTheRouterIfThereIsOne) {
    signIn();
    const struct {
        const char* publicIp;
        int publicPort;
        const char* address;
        int port;
    } cases[] = {
        {"203.0.113.9", 10554, "203.0.113.9", 10554},
        {"", 10554, "127.0.0.80", 554},
        {"203.0.113.9", 0, "127.0.0.80", 554},
    };
    for (const auto& [publicIp, publicPort, address, port] : cases) {
        MYJson::Value parameters;
        parameters["cameraIP"] = "127.0.0.80";
        parameters["cameraPort"] = 554;
        parameters["cameraPublicIP"] = publicIp;
        parameters["cameraPublicPort"] = publicPort;
        parameters["video_protocol"] = "RTSP"; // unknown, like the next two
        parameters["alarm_mode"] = 1;
        parameters["sensor_type"] = 9;
        setCameraBehindRouter(parameters);
        open();
        const MYJson::Value request = save();
        EXPECT_EQ(request["ip_address"], address);
        EXPECT_EQ(request["rtsp_port"], port);
        EXPECT_EQ(request["hub_id"], -1);
        const MYJson::Value& saved = request["parameters"];
        EXPECT_EQ(saved["cameraHubId"], 0);
        EXPECT_EQ(saved["cameraPublicIP"], publicIp);
        EXPECT_EQ(saved["cameraPublicPort"], publicPort);
        EXPECT_EQ(saved["video_protocol"], "RTSP");
        EXPECT_EQ(saved["alarm_mode"], -1);
        EXPECT_EQ(saved["sensor_type"], -1);
        EXPECT_EQ(saved["snapshot_port"], 80);
        ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
    }
}

TEST_F(UpdateCameraInfoTest, AsksForWhatIsMissing) {
    signIn();
    open();
    for (const auto& [row, value, message] :
         {std::array{"Camera Name", "Garden", "Please input CameraName!"},
          std::array{"Video IP address", "127.0.0.63", "Please input Video IP address!"},
          std::array{"Video Port", "554", "Please input Video Port!"}}) {
        edit(row, "");
        tapText("Done");
        EXPECT_TRUE(isShown(message));
        tapText("OK");
        edit(row, value);
    }
    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("refuse":{"message":"Not now."})"));
    edit("Camera Name", "Orchard");
    save();
    ASSERT_TRUE(waitForText("Not now."));
    tapText("OK");
    EXPECT_TRUE(isShown("Orchard"));
}

TEST_F(UpdateCameraInfoTest, TellsWhereAlarmClipsGo) {
    signIn();
    open();
    edit("Camera Name", "Orchard");
    tapText("Ftp Settings");
    for (const char* text : {"ALARM TRIGGER SETUP", "127.0.0.12", "12101", "42-63", "gull-harbour-42"})
        EXPECT_TRUE(isShown(text)) << text;
    EXPECT_FALSE(isShown("Done"));
    tapText("http://127.0.0.63");
    EXPECT_THAT(host().getOpenedURLs(), ElementsAre("http://127.0.0.63"));
    tapBack();
    EXPECT_TRUE(isShown("Orchard"));
    EXPECT_TRUE(isShown("Done"));

    // From elsewhere, to a camera without a hub.
    MYJson::Value parameters;
    parameters["cameraIP"] = "192.168.1.20";
    parameters["cameraPublicIP"] = "203.0.113.9";
    setCameraBehindRouter(parameters);
    open();
    tapText("Ftp Settings");
    EXPECT_TRUE(isShown(FtpServerHost));
    EXPECT_TRUE(isShown(std::to_string(FtpServerPort)));
    EXPECT_TRUE(isShown("http://203.0.113.9"));
}

TEST_F(UpdateCameraInfoTest, ShowsNothingOfACameraThatItDidNotGet) {
    signIn();
    service.follow(answerTo(FrameCommand::CAMERA_GET, R"("refuse":{"message":"There is no such camera."})"));
    openCameraSettings(account->getCameraById(GARDEN), SettingsOpener::LIVE_VIEW);
    ASSERT_TRUE(waitForText("There is no such camera."));
    ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    tapText("OK");
    EXPECT_FALSE(isShown("Camera Name"));
    tapText("Done");
    EXPECT_TRUE(service.frames(FrameCommand::CAMERA_EDIT).empty());
    tapBack();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);

    // It gets by without the other two.
    service.follow(R"({"do":"forget"})");
    service.follow(answerTo(FrameCommand::HUB_LIST, R"("refuse":{"message":"Not now."},"delay":0.3)"));
    openCameraSettings(account->getCameraById(GARDEN), SettingsOpener::LIVE_VIEW);
    waitForRows();
    EXPECT_TRUE(isShown("Not now."));
}

TEST_F(UpdateCameraInfoTest, ListensToNoOtherCamera) {
    signIn();
    service.follow(answerTo(FrameCommand::CAMERA_GET, R"("delay":0.5)"));
    for (const char* late : {R"({"status":1,"info":{"id":57,"name":"Front Door"}})", R"({"status":0})"}) {
        openCameraSettings(account->getCameraById(GARDEN), SettingsOpener::LIVE_VIEW);
        receive(FrameCommand::CAMERA_GET, FRAME_REPLY, late);
        PopListView::close();
        ASSERT_TRUE(waitForText("Video address")) << late;
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        EXPECT_TRUE(isShown("Garden"));
    }

    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("silent":true)"));
    save();
    receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":1})", 0, account->getCameraById(57).addrId);
    EXPECT_TRUE(isBusy());
    receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":1})");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
}

TEST_F(UpdateCameraInfoTest, ARefusedCameraIsNotSavedBecauseAnotherWas) {
    signIn();
    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("silent":true)"));
    const auto saveAndGetNumber = [this](int camera) {
        openCameraSettings(account->getCameraById(camera), SettingsOpener::LIVE_VIEW);
        waitForRows();
        save();
        return service.frames(FrameCommand::CAMERA_EDIT).back()["sequence"].asInt();
    };
    const int other = saveAndGetNumber(GREENHOUSE);
    const int own = saveAndGetNumber(GARDEN);
    receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":1})", other, SERVER_ADDR_ID);
    EXPECT_TRUE(isBusy());
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::CAMERA_SETTINGS);
    receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":0,"message":"Not now."})", own, SERVER_ADDR_ID);
    EXPECT_FALSE(isBusy());
    EXPECT_TRUE(isShown("Not now."));
}

TEST_F(UpdateCameraInfoTest, ACameraStaysWithAHubThatOnlyItsRecordNames) {
    signIn();
    for (const char* parameters : {"{}", R"({"cameraHubId":0})"}) {
        MYJson::Value info;
        info["parameters"] = parameters;
        setCamera(jsonToString(info));
        open();
        EXPECT_TRUE(isShown("Hallway"));
        const MYJson::Value request = save();
        EXPECT_EQ(request["hub_id"], 12);
        EXPECT_EQ(request["parameters"]["cameraHubId"], 12);
        EXPECT_EQ(request["parameters"]["cameraHubSRC"], 13);
        ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
    }
}

TEST_F(UpdateCameraInfoTest, ACameraStaysWithAHubThatIsNotListed) {
    service.follow(answerTo(FrameCommand::HUB_LIST, R"("refuse":{"message":"Not now."})"));
    signIn();
    openCameraSettings(account->getCameraById(GARDEN), SettingsOpener::LIVE_VIEW);
    waitForRows();
    tapText("OK");
    host().refresh(30);
    const MYJson::Value request = save();
    EXPECT_EQ(request["hub_id"], 12);
    EXPECT_EQ(request["parameters"]["cameraHubId"], 12);
    EXPECT_EQ(request["parameters"]["cameraHubSRC"], 13);
}

TEST_F(UpdateCameraInfoTest, ShowsWhatOtherPagesHaveChangedAndKeepsWhatTheUserHas) {
    const auto pick = [this](const std::string& row, const std::string& choice) {
        tapText(row);
        host().refresh(2);
        tapText(choice);
        host().refresh(30);
    };
    const auto bindOnStoragePage = [&](const std::string& camera) {
        pick("Plan", "More cloud storage");
        ASSERT_TRUE(waitForText("CLOUD STORAGE"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        tapText("Motion, 7 days");
        pick("Camera: ", camera);
        tapText("Save");
        ASSERT_TRUE(waitForText("CLOUD STORAGE"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        tapBack();
        waitForRows();
    };
    signIn();
    open();
    edit("Camera Name", "Orchard");
    bindOnStoragePage("Garden");
    EXPECT_TRUE(isShown("Motion, 7 days"));
    EXPECT_FALSE(isShown("N/A"));
    bindOnStoragePage("None");
    EXPECT_FALSE(isShown("Motion, 7 days"));
    EXPECT_TRUE(isShown("N/A"));

    service.follow(answerTo(FrameCommand::SUBSCRIPTION_BIND, R"("refuse":{},"times":1)")); // until the user saves
    pick("Plan", "Motion, 7 days");
    const Vec2 place = bringToView("Schedule");
    tapText("Schedule");
    push("schedule add", R"({"id":9,"camera_id":63,"schedule_mask":127})");
    tapBack();
    waitForRows();
    EXPECT_TRUE(isShown("Scheduled"));
    EXPECT_TRUE(isShown("Motion, 7 days"));
    EXPECT_TRUE(isShown("Orchard"));
    EXPECT_EQ(bringToView("Schedule"), place);
}

TEST_F(UpdateCameraInfoTest, RemovesTheCameraWhenTheUserIsSure) {
    signIn();
    open();
    tapText("Delete this camera");
    tapText("Cancel");
    tapText("Delete this camera");
    EXPECT_TRUE(isShown("Are you sure to delete this camera?"));
    tapText("OK");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME && !isShown("Garden"); }));
    ASSERT_EQ(service.frames(FrameCommand::CAMERA_DELETE).size(), 1U);
    EXPECT_EQ(service.frames(FrameCommand::CAMERA_DELETE).front()["body"]["cameraId"], GARDEN);
}

TEST_F(UpdateCameraInfoTest, TheWayBackLeadsToWhereTheUserCameFrom) {
    signIn();
    open();
    tapBack();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::LIVE_VIEW);
    open(SettingsOpener::HUB_EDITOR);
    tapBack();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HUB_EDITOR);
    open(SettingsOpener::HUB_EDITOR);
    account->parseHubs(MYJson::arrayValue);
    tapBack();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
}

TEST_F(UpdateCameraInfoTest, InAHubThePageIsASceneOfItsOwn) {
    signIn();
    account->setMode(3);
    const RefPtr<HubLayout> hub = HubLayout::create(VisibleSize);
    UpdateCameraInfo* page = UpdateCameraInfo::create(VisibleSize, GARDEN, SettingsOpener::LIVE_VIEW);
    page->setBackLayer(hub);
    show(createSceneWith(page));
    waitForRows();
    edit("Camera Name", "Orchard");
    tapText("Schedule"); // and back again
    EXPECT_FALSE(isShown("Orchard"));
    tapBack();
    waitForRows();
    EXPECT_TRUE(isShown("Orchard"));
    tapBack();
    EXPECT_EQ(hub->getParent(), screen());
}

TEST_F(UpdateCameraInfoTest, TextsFitInEveryLanguage) {
    signIn();
    setCameraBehindRouter(MYJson::objectValue);
    for (const int language : {1, 2, 3}) {
        SCOPED_TRACE(language);
        setLaunchValues(language);
        openCameraSettings(account->getCameraById(GARDEN), SettingsOpener::LIVE_VIEW);
        ASSERT_TRUE(waitForText(getLangText(TextId::UPNP_RESET)));
        expectTidyTexts();
        tapText(getLangText(TextId::FTP_SETTINGS));
        expectTidyTexts();
    }
}

/// In a network with a router. The connection's own address is 127.0.0.1.
class PortMappingTest : private LocalNetwork, public UpdateCameraInfoTest {
protected:
    void open(const std::string& cameraIp) {
        MYJson::Value parameters;
        parameters["cameraIP"] = cameraIp;
        parameters["cameraPort"] = 554;
        parameters["cameraPublicPort"] = 10554;
        setCameraBehindRouter(parameters);
        UpdateCameraInfoTest::open();
    }

    UPnPGateway m_router;
};

TEST_F(PortMappingTest, TheRouterForwardsAPort) {
    signIn();
    open("127.0.0.80");
    tapText("UPnP Reset");
    EXPECT_TRUE(isShown("Upnp setting success"));
    tapText("OK");
    EXPECT_TRUE(isShown("203.0.113.9"));
    EXPECT_THAT(m_router.ports(), ElementsAre("10554"));

    m_router.behave({.keepsMappings = false});
    edit("Public Video Port", "20554");
    tapText("UPnP Reset");
    EXPECT_TRUE(isShown("Upnp setting error"));
    tapText("OK");
    m_router.behave({.acceptsMappings = false});
    tapText("UPnP Reset");
    EXPECT_TRUE(isShown("Upnp setting error"));
}

TEST_F(PortMappingTest, OnlyAtHome) {
    signIn();
    open("192.168.1.20");
    tapText("UPnP Reset");
    EXPECT_TRUE(isShown("Please confirm whether the current within the network192.168.1.0"));
    EXPECT_TRUE(m_router.requests().empty());
}

} // namespace
