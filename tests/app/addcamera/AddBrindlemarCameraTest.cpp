#include "app/addcamera/AddBrindlemarCamera.h"

#include "app/foundation/LangText.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/Pages.h"
#include "app/ui/PartFunc.h"
#include "engine/core/Scheduler.h"
#include "tests/support/HomeTest.h"
#include "tests/support/NetworkNamespace.h"

#include <cstdlib>

using namespace engine;

namespace {

/// With a local network of its own.
class AddBrindlemarCameraTest : private NetworkNamespace, public HomeTest {
protected:
    void enter(const std::string& row, const std::string& text) {
        tapText(row);
        ASSERT_TRUE(turnUntil([this] { return surface().getEditedField() != nullptr; })) << row;
        surface().getEditedField()->type(text);
        surface().getEditedField()->pressReturn();
        host().refresh(30); // the edit page closes
    }
    static void goBack() { GlobalMethod::getInstance()->getSceneControl()->getMainPart()->getScreen()->onBack(); }
    void pass(float seconds) {
        Director::getInstance()->getScheduler()->update(seconds);
        host().refresh(2);
    }
    void hear(const std::string& address, int kind, bool hasAccount = false) {
        LanDevice device;
        device.associated = hasAccount;
        device.address = device.serialNumber = address;
        device.kind = kind;
        account->addOrUpdateLanDevice(device);
        host().refresh(2);
    }
    void showCode() {
        openHome();
        openAddCamera();
        host().refresh(2);
        tapText("Add E2EE Lumvex");
        tapText("Config Camera Wifi By QR Code");
        enter("Wifi AP", "my-home");
        tapText("Next");
        ASSERT_TRUE(waitForText("Please input Password!"));
        tapText("OK");
        host().refresh(20);
        enter("Password", "sourdough");
        tapText("Next");
        ASSERT_EQ(account->getLanBindState(), LanSetup::SEARCHING);
    }
    /// Until the camera is told.
    void openAccessPointWay() {
        openHome();
        openAddCamera();
        host().refresh(2);
        tapText("Add E2EE Lumvex");
        tapText("Config Camera Wifi By AP Mode");
        enter("Wifi AP", "my-home");
        enter("Password", "sourdough");
        tapText("Next");
        tapText("Next");
    }
};

TEST_F(AddBrindlemarCameraTest, AConnectedCameraJoinsTheHome) {
    signIn();
    service.follow(R"({"do":"new camera","address":"127.0.0.3"})");
    openAddCamera();
    host().refresh(2);
    tapText("Add E2EE Lumvex");
    tapText("Camera Has Connected To Network");
    ASSERT_TRUE(waitForText("X1-2306-00502"));
    tapText("X1-2306-00502");
    ASSERT_TRUE(isShown("X1-2306")); // its name, unless the user gives another
    tapText("Next");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
    EXPECT_TRUE(waitForText("X1-2306"));
    EXPECT_FALSE(isBusy());

    const Json::Value settings =
        service.entries([](const Json::Value& entry) { return entry["event"] == "own camera"; }).front()["settings"];
    EXPECT_EQ(settings["userId"], 12);
    EXPECT_EQ(settings["token"], bytesToHex(account->getAESKey()));
    EXPECT_EQ(settings["serverDomain"], service.address());
    EXPECT_EQ(settings["serverPort"], ServiceProcess::GATEWAY_PORT);
    EXPECT_EQ(settings["sensor_type"], 0);
    // The level follows once the account lists the camera.
    EXPECT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::CAMERA_EDIT).empty(); }));
}

TEST_F(AddBrindlemarCameraTest, ACameraLearnsTheNetworkAtItsAccessPoint) {
    ASSERT_EQ(std::system("PATH=$PATH:/sbin:/usr/sbin ip addr add 192.168.20.2/32 dev lo"), 0);
    signIn();
    service.follow(R"({"do":"new camera","address":"127.0.0.3","isAccessPoint":true})");
    openAddCamera();
    host().refresh(2);
    tapText("Add E2EE Lumvex");
    tapText("Config Camera Wifi By AP Mode");
    enter("Wifi AP", "my-home");
    enter("Password", "sour-dough");
    tapText("Next");
    tapText("Next");
    ASSERT_TRUE(waitForText(getLangText(TextId::LEAVE_ACCESS_POINT_HINT)));
    const auto isCamera = [](const Json::Value& entry) { return entry["event"] == "own camera"; };
    const Json::Value wifi = service.entries(isCamera).front()["wifi"];
    EXPECT_EQ(wifi["wifissid"], "my-home");
    EXPECT_EQ(wifi["wifipassword"], "sour-dough");
    tapText("Next");
    ASSERT_TRUE(waitForText("X1-2306-00502"));
    tapText("X1-2306-00502");
    tapText("Next");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
    EXPECT_TRUE(waitForText("X1-2306"));
}

TEST_F(AddBrindlemarCameraTest, OnlyACameraTakesTheCodeAway) {
    showCode();
    hear("10.0.0.3", 3); // a TV box
    EXPECT_TRUE(isShown("SET CAMERA WIFI"));
    hear("10.0.0.4", 1);
    EXPECT_TRUE(isShown("10.0.0.4"));
    EXPECT_FALSE(isShown("10.0.0.3"));
}

TEST_F(AddBrindlemarCameraTest, ACameraThatOnlyChangesItsNetworkEndsTheWait) {
    showCode();
    tapText("Next");
    account->setLanBindState(LanSetup::BOUND);
    host().refresh(2);
    EXPECT_EQ(account->getLanBindState(), LanSetup::BIND_IDLE);
    ASSERT_TRUE(isShown("Operation is successful!"));
    tapText("OK");
    EXPECT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
}

TEST_F(AddBrindlemarCameraTest, ACameraMayBeBackBeforeTheUser) {
    openAccessPointWay();
    account->setLanBindState(LanSetup::BIND_CONFIRMED);
    host().refresh(2);
    ASSERT_TRUE(isShown(getLangText(TextId::LEAVE_ACCESS_POINT_HINT)));
    hear("10.0.0.4", 1); // another, which waits for an account
    hear("10.0.0.5", 1, true);
    account->setBoundDeviceAddress("10.0.0.5");
    account->setLanBindState(LanSetup::BOUND);
    host().refresh(2);
    EXPECT_TRUE(isShown("Operation is successful!"));
}

TEST_F(AddBrindlemarCameraTest, AsksWhetherToWaitOn) {
    showCode();
    tapText("Next");
    pass(121);
    ASSERT_TRUE(isShown("Cancel"));
    tapText("Cancel");
    host().refresh(20);
    tapText("Skip");
    EXPECT_TRUE(isShown("ADD CAMERA"));
}

TEST_F(AddBrindlemarCameraTest, TellsACameraThatIsItsOwnAccessPoint) {
    openAccessPointWay();
    ASSERT_TRUE(isBusy());
    pass(21);
    EXPECT_FALSE(isBusy());
    tapText("OK");
    host().refresh(20);

    tapText("Next");
    account->setLanBindState(LanSetup::BIND_CONFIRMED);
    host().refresh(2);
    EXPECT_FALSE(isBusy());
    tapText("Next"); // back in the home's network
    account->setLanBindState(LanSetup::BOUND);
    hear("10.0.0.4", 1);
    EXPECT_TRUE(isShown("10.0.0.4"));
}

} // namespace
