#include "app/account/BindingTVBox.h"
#include "app/ui/Pages.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/LinuxNetMgr.h"
#include "engine/core/Scheduler.h"
#include "tests/support/HomeTest.h"
#include "tests/support/NetworkNamespace.h"

using namespace engine;

namespace {

/// With a local network of its own.
class BindingTVBoxTest : private NetworkNamespace, public HomeTest {
protected:
    void open() {
        openTvBox();
        host().refresh(2);
    }

    void passSearch() {
        Director::getInstance()->getScheduler()->update(10);
        host().refresh(2);
    }

    static void hear(const std::string& address, int kind, bool associated) {
        LanDevice device;
        device.address = device.serialNumber = address;
        device.kind = kind;
        device.associated = associated;
        AccountData::getInstance()->addOrUpdateLanDevice(device);
    }
};

TEST_F(BindingTVBoxTest, ABoxTakesTheSignIn) {
    signIn();
    service.follow(R"({"do":"tv box","address":"127.0.0.2"})");
    open();
    ASSERT_TRUE(isShown("Detecting devices in your local network ..."));
    ASSERT_TRUE(turnUntil([this] { return !account->getLanDeviceList().empty(); }));
    LinuxNetMgr::getInstance()->setSocketTimeout(60); // the server has no part in the leap
    passSearch();
    tapText("127.0.0.2");
    ASSERT_TRUE(isShown("NAME DEVICE"));
    tapText("Next");
    ASSERT_TRUE(waitForText("Please input Device name!"));
    tapText("OK");

    tapText("Device Name");
    host().refresh(2);
    surface().getEditedField()->type("居間のテレビ");
    surface().getEditedField()->pressReturn();
    host().refresh(30); // the edit page closes
    tapText("Next");
    ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME; }));
    EXPECT_FALSE(isBusy());

    const Json::Value settings =
        service.entries([](const Json::Value& entry) { return entry["event"] == "tv box"; }).front()["settings"];
    EXPECT_EQ(settings["userId"], 12);
    EXPECT_EQ(settings["token"], bytesToHex(account->getAESKey()));
    EXPECT_EQ(settings["camerakey"], bytesToHex(account->getStreamKey()));
    EXPECT_EQ(settings["serverIP"], service.address());
    EXPECT_EQ(settings["serverPort"], ServiceProcess::GATEWAY_PORT);
    EXPECT_EQ(settings["appserverIP"], service.address());
    EXPECT_EQ(settings["appserverPort"], ServiceProcess::APPLICATION_PORT);
    EXPECT_EQ(settings["devicename"], "居間のテレビ");
    EXPECT_GT(settings["deviceId"].asInt(), 0);
}

TEST_F(BindingTVBoxTest, OffersOnlyBoxesWithoutAnAccount) {
    openHome();
    open();
    hear("10.0.0.3", 3, false);
    hear("10.0.0.4", 4, false);
    hear("10.0.0.5", 3, true);
    hear("10.0.0.6", 0, false);
    passSearch();
    EXPECT_EQ(texts(), (std::vector<std::string>{"DETECT TV BOX", "10.0.0.3", "Apple TV", "10.0.0.4", "Google TV"}));
}

TEST_F(BindingTVBoxTest, ListensForAnswersWhileItIsOpen) {
    openHome();
    open();
    open(); // the second is there before the first one goes
    EXPECT_TRUE(account->isAddingCamera());
    goHome();
    host().refresh(2);
    EXPECT_FALSE(account->isAddingCamera());
}

} // namespace
