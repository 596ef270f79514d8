#include "app/home/CameraSettingView.h"

#include "app/net/LinuxNetMgr.h"
#include "app/net/account/LateReplies.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/StoredSession.h"
#include "app/ui/OwnCameraPage.h"
#include "app/ui/Pages.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/platform/UserDefault.h"
#include "tests/support/HomeTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

struct PhoneCamera final : OwnCameraPage {
    void restartCamera() override { hasRestarted = true; }
    void stopCamera() override {}
    void setLiveSwitch(bool /*live*/) override {}
    void applyCameraSettings() override {}
    void clearStreamBuffer() override {}

    bool hasRestarted = false;
};

class CameraSettingViewTest : public HomeTest {
protected:
    void openSettings(int cameraId) {
        openCameraSettings(account->getCameraById(cameraId), SettingsOpener::LIVE_VIEW);
        ASSERT_TRUE(waitForText("Camera Name"));
    }
    /// Of a camera whose replies the test gives itself.
    void openUnansweredSettings(bool isPhone = false) {
        service.follow(answerTo(FrameCommand::CAMERA_GET, R"("silent":true)"));
        service.follow(answerTo(FrameCommand::SUBSCRIPTION_LIST, R"("silent":true)"));
        CameraRecord camera;
        camera.id = 5;
        camera.type = OWN_CAMERA;
        show(createSceneWith(isPhone ? CameraSettingView::createForPhone(VisibleSize, camera)
                                     : CameraSettingView::create(VisibleSize, camera, SettingsOpener::LIVE_VIEW)));
        host().refresh(3);
    }
    void scrollToEnd() {
        press({20, 200});
        dragBy({0, 70}, 12);
        lift();
        host().refresh(90);
    }
    void pick(const std::string& title, const std::string& choice) {
        tapText(title);
        host().refresh(2);
        tapText(choice);
        host().refresh(30);
    }
    void write(const std::string& title, const std::string& text) {
        tapText(title);
        host().refresh(2);
        HeadlessTextField* field = surface().getEditedField();
        ASSERT_TRUE(field) << title;
        field->select(0, static_cast<int>(field->getText().size()));
        field->type(text);
        field->pressReturn();
        host().refresh(30); // the edit page closes
    }
    bool waitForPage(PageId page) {
        return turnUntil([page] { return GlobalMethod::getMainPage() == page && !isBusy(); });
    }
    bool waitForFrame(FrameCommand command, std::size_t count = 1) {
        return turnUntil([&] { return service.frames(command).size() >= count; });
    }

    /// Until the service has answered what was asked for, and what was asked for then.
    void finishRequests() {
        for (int round = 0; round < 4; ++round) {
            bool isAnswered = false;
            expectLateReply(FrameCommand::HUB_LIST, [&isAnswered](const MYJson::Value&) { isAnswered = true; });
            queueForServer(FrameCommand::HUB_LIST);
            EXPECT_TRUE(turnUntil([&isAnswered] { return isAnswered; }));
            forgetLateReply(FrameCommand::HUB_LIST);
        }
    }

    std::vector<std::string> bindings() const {
        std::vector<std::string> result;
        for (const auto& frame : service.frames(FrameCommand::SUBSCRIPTION_BIND))
            result.push_back(frame["body"]["billingId"].asString() + " to " + frame["body"]["cameraId"].asString());
        return result;
    }
};

TEST_F(CameraSettingViewTest, ShowsTheRowsWithTheLastReplyIfTheCameraIsKnown) {
    const std::string camera = R"({"status":1,"info":{"id":5,"name":"Porch"}})";
    const std::string other = R"({"status":1,"info":{"id":6,"name":"Shed"}})"; // whose page was left
    const std::string storages = R"({"status":1,"list":[]})";
    const std::string refusal = R"({"status":0,"message":"Not today"})";
    const struct {
        std::vector<std::pair<FrameCommand, std::string>> replies;
        bool showsRows;
    } cases[] = {
        {{{FrameCommand::CAMERA_GET, camera}, {FrameCommand::SUBSCRIPTION_LIST, storages}}, true},
        {{{FrameCommand::SUBSCRIPTION_LIST, storages}, {FrameCommand::CAMERA_GET, camera}}, true},
        {{{FrameCommand::CAMERA_GET, camera}, {FrameCommand::SUBSCRIPTION_LIST, refusal}}, true},
        {{{FrameCommand::SUBSCRIPTION_LIST, refusal}, {FrameCommand::CAMERA_GET, camera}}, true},
        {{{FrameCommand::CAMERA_GET, other},
          {FrameCommand::SUBSCRIPTION_LIST, storages},
          {FrameCommand::CAMERA_GET, camera}},
         true},
        {{{FrameCommand::CAMERA_GET, refusal}, {FrameCommand::SUBSCRIPTION_LIST, storages}}, false},
        {{{FrameCommand::SUBSCRIPTION_LIST, storages}, {FrameCommand::CAMERA_GET, refusal}}, false},
    };
    for (const auto& [replies, showsRows] : cases) {
        SCOPED_TRACE(testing::PrintToString(replies));
        openUnansweredSettings();
        for (const auto& [command, reply] : replies) {
            EXPECT_TRUE(isBusy());
            EXPECT_FALSE(isShown("Camera Name"));
            receive(command, FRAME_REPLY, reply);
        }
        host().refresh();
        EXPECT_FALSE(isBusy());
        EXPECT_EQ(isShown("Camera Name"), showsRows);
        EXPECT_EQ(isShown("Porch"), showsRows);
    }
    // The last refusal may have been about the other camera.
    receive(FrameCommand::CAMERA_GET, FRAME_REPLY, camera);
    host().refresh();
    EXPECT_TRUE(isShown("Porch"));
}

TEST_F(CameraSettingViewTest, KnowsItsRepliesFromAServiceThatCountsThem) {
    service.follow(R"({"do":"unkind","is":true})");
    signIn();
    for (const int camera : {57, 60}) {
        openSettings(camera);
        tapText("Done");
        ASSERT_TRUE(waitForPage(PageId::HOME));
    }
}

TEST_F(CameraSettingViewTest, ListensToNoOtherCamera) {
    signIn();
    openSettings(57);
    const CameraRecord camera = account->getCameraById(57);
    const int other = account->getCameraById(60).addrId;
    ASSERT_NE(other, camera.addrId);
    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("silent":true)"));
    service.follow(answerTo(FrameCommand::CAMERA_CONTROL, R"("silent":true)"));
    tapText("Done");
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_EDIT));
    receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":1})", 0, other);
    EXPECT_TRUE(isBusy());
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::CAMERA_SETTINGS);
    receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":0,"message":"Not now."})", 0, camera.addrId);
    EXPECT_FALSE(isBusy());
    ASSERT_TRUE(isShown("Not now."));
    tapText("OK");

    const std::string updated = R"({"status":1,"command":2})";
    const auto expectOwnUpdate = [&] {
        receive(FrameCommand::CAMERA_CONTROL, FRAME_REPLY, updated, 0, other);
        EXPECT_FALSE(isShown("Update Firmware Success"));
        receive(FrameCommand::CAMERA_CONTROL, FRAME_REPLY, R"({"status":0})"); // maybe about the other one
        ASSERT_TRUE(isShown("The device is offline currently."));
        tapText("OK");
        receive(FrameCommand::CAMERA_CONTROL, FRAME_REPLY, updated, 0, camera.addrId);
        EXPECT_TRUE(isShown("Update Firmware Success"));
        EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
        tapText("OK");
    };
    scrollToEnd();
    tapText("Update Firmware");
    ASSERT_TRUE(waitForText("Update Now"));
    tapText("Update Now");
    expectOwnUpdate();
    openFirmwareUpdate(camera);
    expectOwnUpdate();
}

TEST_F(CameraSettingViewTest, SavesThroughTheCamera) {
    signIn();
    const CameraRecord before = account->getCameraById(57);
    openSettings(57);
    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("refuse":{"code":37},"times":1)"));
    write("Camera Name", "");
    tapText("Done");
    EXPECT_TRUE(isShown("Please input CameraName!"));
    tapText("OK");
    write("Camera Name", "Porch");
    tapText("Done");
    ASSERT_TRUE(waitForText("The camera is offline currently."));
    tapText("OK");

    scrollToEnd();
    pick("PAL/NTSC", "NTSC");
    tapText("Done");
    ASSERT_TRUE(waitForText("The camera will reboot to make this change effective!"));
    EXPECT_EQ(service.frames(FrameCommand::CONNECTION_STATE).size(), 1U); // known to be there
    const MYJson::Value frame = service.frames(FrameCommand::CAMERA_EDIT).back();
    EXPECT_EQ(frame["destination"].asInt(), before.addrId);
    EXPECT_EQ(frame["encryption"].asInt(), FRAME_PLAIN);
    MYJson::Value expected = stringToJson(R"({"cameraId":57,"name":"Porch","username":"brindlecam","hub_id":0,
        "password":"hT7mKq2WvR9x","mac_address":"02:5b:1e:00:04:17","ip_address":"127.0.0.57","http_port":0,
        "rtsp_port":554,"type":1})");
    expected["parameters"] = frame["body"]["parameters"];
    EXPECT_EQ(frame["body"].toStyledString(), expected.toStyledString());
    const MYJson::Value parameters = stringToJson(frame["body"]["parameters"].asString());
    EXPECT_EQ(parameters["ntsc_pal"].asInt(), 2);
    EXPECT_EQ(parameters["serial_number"], before.parameters.serialNumber.get());

    tapText("OK");
    ASSERT_TRUE(waitForPage(PageId::HOME));
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_CONTROL));
    EXPECT_EQ(service.frames(FrameCommand::CAMERA_CONTROL).back()["body"]["command"].asInt(), REBOOT_CAMERA);
    EXPECT_TRUE(waitForText("Porch"));
}

TEST_F(CameraSettingViewTest, AsksWhetherTheCameraIsThere) {
    signIn();
    openSettings(57);
    service.follow(answerTo(FrameCommand::CONNECTION_STATE, R"("change":{"mode":0})"));
    for (std::size_t i = 1; i <= 2; ++i) {
        tapText("Done");
        ASSERT_TRUE(waitForText("The device is offline currently."));
        EXPECT_EQ(service.frames(FrameCommand::CONNECTION_STATE).size(), i);
        tapText("OK");
    }
    EXPECT_TRUE(service.frames(FrameCommand::CAMERA_EDIT).empty());
}

TEST_F(CameraSettingViewTest, DoneAsksAgainForSettingsThatNeverCame) {
    signIn();
    for (const int camera : {57, 63}) { // one of the service's own, and a hub's
        for (const char* answer : {R"("refuse":{"message":"Not now."},"times":1)", R"("silent":true,"times":1)"}) {
            SCOPED_TRACE(std::to_string(camera) + answer);
            const std::size_t asked = service.frames(FrameCommand::CAMERA_GET).size();
            service.follow(answerTo(FrameCommand::CAMERA_GET, answer));
            openCameraSettings(account->getCameraById(camera), SettingsOpener::LIVE_VIEW);
            ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_GET, asked + 1));
            if (answer == std::string(R"("silent":true,"times":1)"))
                service.follow(R"({"do":"drop","server":"application"})");
            ASSERT_TRUE(turnUntil([] { return isShown("OK") && !isBusy(); })); // what went wrong
            tapText("OK");
            EXPECT_FALSE(isShown("Camera Name"));
            ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
            tapText("Done");
            EXPECT_TRUE(isBusy());
            EXPECT_TRUE(waitForText("Camera Name"));
        }
    }
}

TEST_F(CameraSettingViewTest, ADeletedCameraLeavesAHomePageThatWorks) {
    signIn();
    openSettings(57);
    scrollToEnd();
    tapText("Delete this camera");
    tapText("OK");
    ASSERT_TRUE(waitForPage(PageId::HOME));
    ASSERT_TRUE(waitForText("Driveway"));
    EXPECT_FALSE(isShown("Front Door"));
    EXPECT_EQ(service.frames(FrameCommand::CAMERA_DELETE).back()["body"]["cameraId"].asInt(), 57);
    tapText("Driveway");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::LIVE_VIEW);
}

TEST_F(CameraSettingViewTest, UpdatesTheFirmware) {
    signIn();
    openSettings(57);
    scrollToEnd();
    tapText("Update Firmware");
    ASSERT_TRUE(waitForText("Current Firmware: 1.2.3\nLatest Firmware: 1.2.4 "));
    tapText("Update Now");
    ASSERT_TRUE(waitForText("Please do not turn off your camera's power, or the camera might \"turn into a brick\"."));
    EXPECT_FALSE(isShown("Done"));
    ASSERT_TRUE(waitForText("Update Firmware Success"));
    EXPECT_EQ(service.frames(FrameCommand::CAMERA_CONTROL).back()["body"].toStyledString(),
              stringToJson(R"({"command":2,
        "url":"http://127.0.0.1:10001/firmware/X1-1.2.4.bin","downMd5":"3f0c1a9d5be27846cf1180e2a7d4936b",
        "version_number":"1.2.4"})")
                  .toStyledString());
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
}

TEST_F(CameraSettingViewTest, TellsAtOnceThatAnUnknownModelHasNoFirmware) {
    openUnansweredSettings();
    receive(FrameCommand::SUBSCRIPTION_LIST, FRAME_REPLY, R"({"status":1,"list":[]})");
    receive(
        FrameCommand::CAMERA_GET, FRAME_REPLY,
        R"({"status":1,"info":{"id":5,"name":"Porch","parameters":"{\"cameraVideoSizes\":[],\"serial_number\":\"X1\"}"}})");
    host().refresh(2);
    scrollToEnd();
    tapText("Update Firmware");
    EXPECT_TRUE(isShown("Oops! Please Try Again."));
    EXPECT_FALSE(isBusy());
}

TEST_F(CameraSettingViewTest, HandsACameraAnotherNetwork) {
    signIn();
    openSettings(57);
    scrollToEnd();
    tapText("Update Wifi");
    host().refresh();
    write("Wifi AP", "");
    tapText("Next");
    EXPECT_TRUE(isShown("Please input wifi ssid!"));
    tapText("OK");
    write("Wifi AP", "Skafferiet");
    tapText("Next");
    EXPECT_TRUE(isShown("Please input Password!"));
    tapText("OK");
    write("Wifi password", "knäckebröd");
    EXPECT_FALSE(isShown("knäckebröd"));
    expectTidyTexts();

    tap({54, 1058}); // back to the list
    host().refresh();
    scrollToEnd();
    tapText("Update Wifi");
    host().refresh();
    write("Wifi AP", "Skafferiet");
    write("Wifi password", "knäckebröd");
    tapText("Next");
    ASSERT_TRUE(waitForPage(PageId::HOME));
    const MYJson::Value request = service.frames(FrameCommand::CAMERA_CONTROL).back()["body"];
    EXPECT_EQ(request["wifissid"], "Skafferiet");
    EXPECT_EQ(request["wifipassword"], "knäckebröd");
}

TEST_F(CameraSettingViewTest, KeepsWhatTheUserHasEntered) {
    signIn();
    openSettings(57);
    write("Camera Name", "Porch");
    const auto expectEdits = [this](const char* after) {
        ASSERT_TRUE(turnUntil([] { return isShown("Porch") && !isBusy(); })) << after;
        scrollToEnd();
    };
    scrollToEnd();
    tapText("Update Wifi");
    tap({54, 1058}); // back
    host().refresh(2);
    expectEdits("Update Wifi");
    tapText("Schedule");
    host().refresh(2);
    tap({54, 1058});
    host().refresh(2);
    expectEdits("Schedule");

    // As when a renewed sign-in asks for the account's lists.
    tapText("Porch");
    host().refresh(2);
    surface().getEditedField()->type(" lamp");
    receive(FrameCommand::SUBSCRIPTION_LIST, FRAME_REPLY, R"({"status":1,"list":[]})");
    surface().getEditedField()->pressReturn();
    host().refresh(30);
    EXPECT_TRUE(isShown("Porch lamp"));

    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("silent":true)"));
    tapText("Done");
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_EDIT));
    EXPECT_TRUE(isBusy());
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
    EXPECT_FALSE(isBusy());
    tapText("OK");
    EXPECT_TRUE(isShown("Porch lamp"));
}

TEST_F(CameraSettingViewTest, BindsCloudStorageAtOnce) {
    signIn();
    openSettings(57);
    scrollToEnd();
    EXPECT_TRUE(isShown("Continuous, 30 days"));
    pick("Plan", "Motion, 7 days");
    EXPECT_TRUE(isShown("Motion Alert"));
    pick("Plan", "Motion, 7 days");
    pick("Plan", "Local Storage");
    pick("Type", "Motion Alert");
    tapText("Plan");
    host().refresh(2);
    tap({10, 10}); // beside the list
    host().refresh(30);
    finishRequests();
    EXPECT_THAT(bindings(), ElementsAre("304 to 57", "304 to 0"));

    tapText("Done");
    ASSERT_TRUE(waitForPage(PageId::HOME));
    finishRequests();
    EXPECT_THAT(bindings(), ElementsAre("304 to 57", "304 to 0", "301 to 0"));
    const MYJson::Value saved =
        stringToJson(service.frames(FrameCommand::CAMERA_EDIT).back()["body"]["parameters"].asString());
    EXPECT_EQ(saved["video_save_local"].asInt(), 1);
    EXPECT_EQ(saved["recording_type"].asInt(), 0);
}

TEST_F(CameraSettingViewTest, GivesBackACloudStorageThatWasOnlyTried) {
    const struct {
        int cameraId;
        const char* before;
        std::vector<const char*> picks;
        std::vector<std::string> bindings;
    } cases[] = {
        {66, "Default", {"Motion, 7 days", "Default"}, {"304 to 66", "304 to 0"}},
        {60, "Motion, 1 day", {"Motion, 7 days", "Motion, 1 day"}, {"304 to 60", "304 to 0", "307 to 60"}},
        {60,
         "Motion, 1 day",
         {"Motion, 7 days", "Default", "Motion, 7 days", "Local Storage"},
         {"304 to 60", "304 to 0", "304 to 60", "304 to 0"}},
    };
    signIn();
    for (const auto& [cameraId, before, picks, expected] : cases) {
        SCOPED_TRACE(testing::PrintToString(picks));
        const auto former = static_cast<std::ptrdiff_t>(bindings().size());
        openSettings(cameraId);
        for (const char* choice : picks) {
            scrollToEnd();
            pick("Plan", choice);
            tapText("Schedule"); // from where the page comes back with all that it was told
            host().refresh(2);
            tap({54, 1058}); // back
            ASSERT_TRUE(turnUntil([] { return isShown("Camera Name") && !isBusy(); }));
        }
        tap({54, 1058});
        ASSERT_TRUE(waitForPage(PageId::LIVE_VIEW));
        finishRequests();
        const std::vector<std::string> all = bindings();
        EXPECT_EQ(std::vector(all.begin() + former, all.end()), expected);

        openSettings(cameraId);
        scrollToEnd();
        EXPECT_TRUE(isShown(before));
    }
}

TEST_F(CameraSettingViewTest, KeepsATriedCloudStorageOfWhichTheCameraMayKnow) {
    signIn();
    openSettings(66);
    pick("Plan", "Motion, 7 days");
    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("silent":true)"));
    tapText("Done");
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_EDIT));
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    tapText("OK");
    ASSERT_TRUE(waitForFrame(FrameCommand::USER_RELOGIN));
    pick("Plan", "Default");
    finishRequests();
    EXPECT_THAT(bindings(), ElementsAre("304 to 66"));
}

TEST_F(CameraSettingViewTest, FreesACloudStorageOnlyWhenTheCameraHasBeenTold) {
    signIn();
    for (const char* place : {"Local Storage", "Default"}) {
        SCOPED_TRACE(place);
        openSettings(60);
        pick("Plan", place);
        tap({54, 1058}); // back
        ASSERT_TRUE(waitForPage(PageId::LIVE_VIEW));

        openSettings(60);
        scrollToEnd();
        EXPECT_TRUE(isShown("Motion, 1 day"));
        pick("Plan", place);
        service.follow(answerTo(FrameCommand::CONNECTION_STATE, R"("change":{"mode":0},"times":1)"));
        tapText("Done");
        ASSERT_TRUE(waitForText("The device is offline currently."));
        tapText("OK");
        service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("refuse":{"code":37},"times":1)"));
        tapText("Done");
        ASSERT_TRUE(waitForText("The camera is offline currently."));
        tapText("OK");
        finishRequests();
        EXPECT_THAT(bindings(), ElementsAre());
    }
    tapText("Done");
    ASSERT_TRUE(waitForPage(PageId::HOME));
    finishRequests();
    EXPECT_THAT(bindings(), ElementsAre("307 to 0"));
}

TEST_F(CameraSettingViewTest, LeavesACameraTheCloudStorageThatWasChosenLast) {
    signIn();
    openSettings(60);
    pick("Plan", "Motion, 7 days");
    tapText("Done");
    ASSERT_TRUE(waitForPage(PageId::HOME));
    openSettings(57); // which asks for the storages, too
    finishRequests();
    EXPECT_THAT(bindings(), ElementsAre("304 to 60", "307 to 0"));

    openSettings(60);
    scrollToEnd();
    EXPECT_TRUE(isShown("Motion, 7 days"));
    pick("Plan", "Motion, 1 day");
    tap({54, 1058}); // back
    ASSERT_TRUE(waitForPage(PageId::LIVE_VIEW));
    openSettings(60); // now the camera has both
    pick("Plan", "Motion, 7 days");
    pick("Plan", "Motion, 1 day");
    pick("Plan", "Motion, 7 days");
    tapText("Done");
    ASSERT_TRUE(waitForPage(PageId::HOME));
    finishRequests();
    EXPECT_EQ(bindings().back(), "307 to 0");
    EXPECT_EQ(account->getSubscriptionById(304).cameraId, 60);
}

TEST_F(CameraSettingViewTest, FreesNoCloudStorageThatIsStillNeeded) {
    const auto tellHolders = [](int holder304, int holder307) {
        MYJson::Value list;
        list[0] = stringToJson(R"({"id":304,"plan":"motion_7"})");
        list[0]["camera_id"] = holder304;
        list[1] = stringToJson(R"({"id":307,"plan":"motion_1"})");
        list[1]["camera_id"] = holder307;
        return answerTo(FrameCommand::SUBSCRIPTION_LIST, R"("change":{"list":)" + jsonToString(list) + "}");
    };
    const struct {
        std::string name;
        std::string choice;
        std::string answer; // of the service from the choice on
        std::vector<std::string> bindings;
    } cases[] = {
        {"the next one is refused",
         "Motion, 7 days",
         answerTo(FrameCommand::SUBSCRIPTION_BIND, R"("refuse":{})"),
         {"304 to 60", "304 to 60"}},
        {"another user was faster", "Motion, 7 days", tellHolders(58, 60), {"304 to 60"}},
        {"another camera has it by now", "Default", tellHolders(0, 58), {}},
        {"only the first request was lost",
         "Motion, 7 days",
         answerTo(FrameCommand::SUBSCRIPTION_BIND, R"("refuse":{},"times":1)"),
         {"304 to 60", "304 to 60", "307 to 0"}},
    };
    signIn();
    for (const auto& [name, choice, answer, expected] : cases) {
        SCOPED_TRACE(name);
        const auto before = static_cast<std::ptrdiff_t>(bindings().size());
        openSettings(60);
        service.follow(answer);
        pick("Plan", choice);
        finishRequests();
        tapText("Done");
        ASSERT_TRUE(waitForPage(PageId::HOME));
        finishRequests();
        const std::vector<std::string> all = bindings();
        EXPECT_EQ(std::vector(all.begin() + before, all.end()), expected);
        service.follow(R"({"do":"forget"})");
        bindSubscription(304, 0);
        bindSubscription(307, 60);
        finishRequests();
    }
}

TEST_F(CameraSettingViewTest, FreesACloudStorageAlsoIfTheUserLeavesBeforeTheAnswer) {
    signIn();
    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("silent":true)"));
    for (const int cameraId : {60, 63}) { // one of the service's own, and a hub's
        SCOPED_TRACE(cameraId);
        bindSubscription(307, cameraId);
        finishRequests();
        openSettings(cameraId);
        pick("Plan", "Motion, 7 days");
        const std::size_t edits = service.frames(FrameCommand::CAMERA_EDIT).size();
        tapText("Done");
        ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_EDIT, edits + 1));
        tap({54, 1058}); // back
        ASSERT_TRUE(waitForPage(PageId::LIVE_VIEW));
        finishRequests();
        EXPECT_EQ(account->getSubscriptionById(307).cameraId, cameraId);

        receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":1})");
        finishRequests();
        EXPECT_EQ(account->getSubscriptionById(307).cameraId, 0);
        EXPECT_EQ(account->getSubscriptionById(304).cameraId, cameraId);
        bindSubscription(304, 0);
    }
}

TEST_F(CameraSettingViewTest, KeepsTheCloudStorageIfOnlyAnotherCameraAnswers) {
    signIn();
    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("silent":true,"times":1)"));
    openSettings(60);
    pick("Plan", "Default");
    tapText("Done");
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_EDIT));
    tap({54, 1058}); // back
    ASSERT_TRUE(waitForPage(PageId::LIVE_VIEW));
    openLiveView(account->getCameraById(58));
    ASSERT_TRUE(waitForText("The camera is off, do you want to turn on now?"));
    tapText("OK");
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_EDIT, 2));
    finishRequests();
    EXPECT_THAT(bindings(), ElementsAre());
}

TEST_F(CameraSettingViewTest, AnUnsavedStorageOutlivesOtherPages) {
    signIn();
    for (const char* choice : {"Motion, 7 days", "Default"}) {
        SCOPED_TRACE(choice);
        openSettings(60);
        pick("Plan", choice);
        for (const char* link : {"Schedule", "Update Wifi", "More cloud storage"}) {
            scrollToEnd();
            if (link == std::string("More cloud storage"))
                tapText("Plan");
            tapText(link);
            host().refresh(30);
            ASSERT_FALSE(isShown("Camera Name")) << link;
            tap({54, 1058}); // back
            host().refresh(2);
            ASSERT_TRUE(turnUntil([] { return isShown("Camera Name") && !isBusy(); }));
            EXPECT_TRUE(isShown(choice)) << link;
        }
    }
    tapText("Done");
    ASSERT_TRUE(waitForPage(PageId::HOME));
    finishRequests();
    EXPECT_THAT(bindings(), ElementsAre("304 to 60", "304 to 0", "307 to 0"));
    const MYJson::Value saved =
        stringToJson(service.frames(FrameCommand::CAMERA_EDIT).back()["body"]["parameters"].asString());
    EXPECT_EQ(saved["e2ee_storage"], true);
}

TEST_F(CameraSettingViewTest, ANewNameChangesNoStorageThatIsUnknown) {
    signIn();
    service.follow(answerTo(FrameCommand::SUBSCRIPTION_LIST, R"("refuse":{"message":"Not now."})"));
    for (const char* stored : {
             // It hasn't told yet what it is.
             R"({"serial_number":"X1-1"})",
             R"({"serial_number":"X1-1","e2ee_storage":1})",
             R"({"serial_number":"X1-1","video_save_local":1,"recording_type":1})",
             // It has a cloud storage.
             R"({"serial_number":"X1-1","cameraVideoSizes":["640:360"],"ntsc_pal":2,"recording_type":1})",
         }) {
        SCOPED_TRACE(stored);
        MYJson::Value info;
        info["parameters"] = stored;
        service.follow(answerTo(FrameCommand::CAMERA_GET, R"("change":{"info":)" + jsonToString(info) + "}"));
        openSettings(57);
        ASSERT_TRUE(waitForText("Not now."));
        tapText("OK");
        EXPECT_TRUE(isShown("N/A"));
        write("Camera Name", "Porch");
        tapText("Done");
        ASSERT_TRUE(waitForPage(PageId::HOME));
        const MYJson::Value before = stringToJson(stored);
        const MYJson::Value saved =
            stringToJson(service.frames(FrameCommand::CAMERA_EDIT).back()["body"]["parameters"].asString());
        for (const char* member : {"e2ee_storage", "video_save_local", "recording_type"})
            EXPECT_EQ(saved[member], before[member]) << member;
    }
}

TEST_F(CameraSettingViewTest, BindsTheStorageAgainWhenTheRequestWasLost) {
    constexpr int STORAGE = 304;
    const auto chooseInVain = [this](int cameraId) {
        openSettings(cameraId);
        service.follow(answerTo(FrameCommand::SUBSCRIPTION_BIND, R"("refuse":{},"times":1)")); // as good as lost
        const std::size_t before = bindings().size();
        pick("Plan", "Motion, 7 days");
        ASSERT_TRUE(waitForFrame(FrameCommand::SUBSCRIPTION_BIND, before + 1));
    };
    const auto save = [this] {
        tapText("Done");
        ASSERT_TRUE(waitForPage(PageId::HOME));
        host().refresh(60);
    };
    signIn();
    for (const int cameraId : {66, 63}) { // one of the service's own, and a hub's
        SCOPED_TRACE(cameraId);
        const std::size_t before = bindings().size();
        chooseInVain(cameraId);
        save();
        ASSERT_TRUE(turnUntil([&] { return account->getSubscriptionById(STORAGE).cameraId == cameraId; }));
        openSettings(cameraId);
        save();
        EXPECT_EQ(bindings().size(), before + 2);
        bindSubscription(STORAGE, 0);
        ASSERT_TRUE(turnUntil([this] { return account->getSubscriptionById(STORAGE).cameraId == 0; }));

        chooseInVain(cameraId);
        service.follow(answerTo(FrameCommand::SUBSCRIPTION_LIST, // another user was faster, unheard by this device
                                R"("change":{"list":[{"id":304,"camera_id":58,"plan":"motion_7"}]},"times":1)"));
        save();
        EXPECT_EQ(bindings().size(), before + 4);
    }
}

TEST_F(CameraSettingViewTest, AsksForTheDriveWithEachPickAndNotForADismissedList) {
    signIn();
    service.follow(
        answerTo(FrameCommand::SUBSCRIPTION_LIST, R"("body":{"status":1,"list":[{"id":310,"camera_id":57,"plan":")" +
                                                      std::string(DRIVE_PLAN) + R"("}]})"));
    openSettings(57);
    scrollToEnd();
    for (std::size_t picks = 1; picks <= 2; ++picks) {
        tapText("Plan");
        host().refresh(2);
        tapText(DRIVE_PLAN);
        ASSERT_TRUE(turnUntil([&] { return host().getOpenedURLs().size() == picks; }));

        tapText("Plan");
        host().refresh(2);
        tap({10, 10}); // beside the list
        EXPECT_FALSE(isBusy());
        host().refresh(30);
    }
    EXPECT_EQ(service.frames(FrameCommand::DRIVE_ACCESS).size(), 2U);
    EXPECT_EQ(host().getOpenedURLs()[0], WebBaseUrl + "/token/google?state=42");
    receive(FrameCommand::DRIVE_ACCESS, FRAME_REPLY, R"({"status":0})"); // to what uploads ask for, again and again
    EXPECT_EQ(host().getOpenedURLs().size(), 2U);

    service.follow(answerTo(FrameCommand::DRIVE_ACCESS, R"("silent":true)"));
    tapText("Plan");
    host().refresh(2);
    tapText(DRIVE_PLAN);
    ASSERT_TRUE(waitForFrame(FrameCommand::DRIVE_ACCESS, 3));
    receive(FrameCommand::DRIVE_ACCESS, FRAME_REPLY, R"({"status":1})"); // the user has let it do so
    EXPECT_EQ(host().getOpenedURLs().size(), 2U);
    EXPECT_THAT(bindings(), ElementsAre());
}

TEST_F(CameraSettingViewTest, EndsTheWaitingWithTheLastWordOfTheCameraOrTheDrive) {
    signIn();
    openSettings(57);
    for (const FrameCommand command : {FrameCommand::CAMERA_CONTROL_DONE, FrameCommand::DRIVE_ACCESS_DONE}) {
        receive(command, FRAME_REPLY, R"({"status":0})");
        EXPECT_FALSE(isBusy()) << frameCmdName(command);
        EXPECT_EQ(isShown("The device is offline currently."), command == FrameCommand::CAMERA_CONTROL_DONE);
        PopListView::close();
    }
    receive(FrameCommand::DRIVE_ACCESS_DONE, FRAME_REPLY, R"({"status":1})");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::CAMERA_SETTINGS);
    receive(FrameCommand::CAMERA_CONTROL_DONE, FRAME_REPLY, R"({"status":1})");
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
}

TEST_F(CameraSettingViewTest, APhoneStopsBeingACamera) {
    account->setMode(2);
    SelectedMode = CAMERA_MODE;
    saveStoredSession({CAMERA_MODE, 12, "00112233445566778899aabbccddeeff"});
    UserDefault::getInstance()->setString("Password", "lighthouse7");
    service.follow(answerTo(FrameCommand::CAMERA_LIST, R"("silent":true)"));
    openUnansweredSettings(true);
    receive(FrameCommand::CAMERA_LIST, FRAME_REPLY, R"({"status":1,"list":[]})");
    receive(FrameCommand::SUBSCRIPTION_LIST, FRAME_REPLY, R"({"status":1,"list":[]})");
    receive(FrameCommand::CAMERA_GET, FRAME_REPLY, R"({"status":0,"message":"There is no such camera."})"); // any more
    host().refresh(2);
    tapText("OK");
    host().refresh(30);
    EXPECT_FALSE(isShown("Delete this camera"));
    scrollToEnd();
    tapText("Switch App Type");
    EXPECT_TRUE(isShown("Are you sure to exit camera mode?"));
    tapText("OK");
    host().refresh(2);
    EXPECT_FALSE(isShown("CAMERA SETTINGS"));
    EXPECT_EQ(account->getMode(), 0);
    const auto session = loadStoredSession();
    ASSERT_TRUE(session) << "the page for the next mode needs it";
    EXPECT_EQ(session->mode, VIEWER_MODE) << "or the program's next start films again";
    EXPECT_EQ(SelectedMode, VIEWER_MODE) << "or a sign-in by hand";
    EXPECT_EQ(UserDefault::getInstance()->getString("Password"), "");
}

TEST_F(CameraSettingViewTest, APhoneStopsBeingACameraWithoutAnAnswer) {
    account->setMode(2);
    openUnansweredSettings(true);
    receive(FrameCommand::SUBSCRIPTION_LIST, FRAME_REPLY, R"({"status":1,"list":[]})");
    EXPECT_FALSE(isShown("Logout")) << "the rows would move when the other reply comes";
    service.follow(R"({"do":"behave","server":"gateway","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"gateway"})");
    ASSERT_TRUE(waitForText("Logout"));
    tapText("OK"); // there is no server
    host().refresh(30);

    receive(FrameCommand::CAMERA_GET, FRAME_REPLY, R"({"status":1,"info":{"id":5,"name":"Porch"}})");
    host().refresh();
    EXPECT_FALSE(isShown("Porch")) << "the rows have moved under the finger";
    tapText("Switch App Type");
    tapText("OK");
    host().refresh(2);
    EXPECT_EQ(account->getMode(), 0);
}

TEST_F(CameraSettingViewTest, APhoneSavesItsOwnCameraAndReturns) {
    signIn();
    account->setMode(2);
    const RefPtr<Node> opener = createLayoutWithSize(VisibleSize);
    PhoneCamera camera;
    CameraSettingView* page = CameraSettingView::createForPhone(VisibleSize, account->getCameraById(57));
    page->setBackLayer(opener);
    show(createSceneWith(page));
    ASSERT_TRUE(waitForText("Camera Name"));
    write("Camera Name", "Old Phone");
    scrollToEnd();
    pick("Level", "High");
    tapText("Done");
    ASSERT_TRUE(turnUntil([&opener] { return opener->isRunning(); }));
    EXPECT_EQ(account->getOwnCamera().name, "Old Phone");
    EXPECT_TRUE(camera.hasRestarted); // or the level would count from the program's next start on
    ASSERT_TRUE(waitForFrame(FrameCommand::CAMERA_CHANGED));
    const MYJson::Value told = service.frames(FrameCommand::CAMERA_CHANGED).back();
    EXPECT_EQ(jsonInt(told, "destination"), -2);
    EXPECT_EQ(told["body"], service.frames(FrameCommand::CAMERA_EDIT).back()["body"]);
}

} // namespace
