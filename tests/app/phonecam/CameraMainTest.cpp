#include "app/phonecam/CameraMain.h"

#include "app/foundation/NativeProxy.h"
#include "app/media/capture/CameraControllerLinux.h"
#include "app/media/capture/CameraPicture.h"
#include "app/media/capture/detection/DetectReport.h"
#include "app/media/capture/stream/CameraServer.h"
#include "app/media/serving/LocalCameraServer.h"
#include "app/net/LinuxTcpClient.h"
#include "app/net/TcpListener.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/SignIn.h"
#include "app/net/account/StoredSession.h"
#include "app/phonecam/HubContral.h"
#include "app/ui/widgets/ItemSwitchButtonStd.h"
#include "app/ui/widgets/SelectItem.h"
#include "engine/core/EventAcceleration.h"
#include "engine/platform/AccelerometerDispatcher.h"
#include "tests/app/media/serving/PlayingPage.h"
#include "tests/app/phonecam/ModeTest.h"
#include "tests/support/NetworkNamespace.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <sys/mount.h>

using namespace engine;

namespace {

constexpr int CAMERA = 80; // which the service gives to this device
constexpr int VIEWER = 33;

/// Signed in as a camera. Its port is the same for everybody, so each test has a network of its own.
class CameraMainTest : private NetworkNamespace, public ModeTest {
protected:
    void signInAsCamera() {
        signInAs(CAMERA_MODE);
        ASSERT_TRUE(waitForText("Stopped"));
    }
    void recordEvents() {
        signInAsCamera();
        ASSERT_TRUE(turnUntil([this] {
            return !account->getCloudPlans().empty() && !service.frames(FrameCommand::SUBSCRIPTION_LIST).empty();
        }));
        host().refresh(30); // the reply
        account->setRecordingStorage(3);
        account->parseSchedules(R"({"status":1,"data":[]})");
        account->parseSubscriptions(R"({"status":1,"list":[{"id":301,"camera_id":80,"plan":"motion_7"}]})");
        MYJson::Value parameters;
        parameters["alarm_mode"] = 1;
        edit(parameters);
        ASSERT_TRUE(waitForText("Rec"));
    }

    /// The reply to what was asked of the service is lost, unlike the request.
    void loseConnection() {
        service.follow(R"({"do":"drop","server":"application"})");
        const auto countSignIns = [this] { return service.frames(FrameCommand::USER_RELOGIN).size(); };
        const std::size_t signIns = countSignIns();
        ASSERT_TRUE(turnUntil([&] { return countSignIns() > signIns; }));
        ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
        host().refresh(30);
    }

    /// A viewer's edit of this camera, as the service hands it on.
    static void edit(MYJson::Value parameters) {
        parameters["is_live"] = 1;
        MYJson::Value camera;
        camera["cameraId"] = CAMERA;
        camera["name"] = "Old Phone";
        camera["parameters"] = jsonToString(parameters);
        receiveFrom(FrameCommand::CAMERA_EDIT, jsonToString(camera));
    }
    static void receiveFrom(FrameCommand command, const std::string& body, int viewer = VIEWER) {
        EventCustonServerFrame frame(FRAME_PLAIN, 0, viewer, 0, command, FRAME_REQUEST, body);
        ovq::EventCustonListenerManager::getInstance()->dispatchFrame(frame);
    }

    static ItemSwitchButtonStd* findFirstSwitch(Node& node) {
        auto* row = dynamic_cast<ItemSwitchButtonStd*>(&node);
        for (Node* child : node.getChildren())
            row = row ? row : findFirstSwitch(*child);
        return row;
    }
    /// In the settings of the running camera. The test gives the replies to edits from now on.
    void switchOffInSettings() {
        edit(MYJson::objectValue);
        tap({40, 1138 - 967});
        ASSERT_TRUE(turnUntil([] { return isShown("Camera Name") && !isBusy(); }));
        service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("silent":true)"));
        const auto* live = findFirstSwitch(*Director::getInstance()->getRunningScene())->getSwitch();
        tap(live->convertToWorldSpace({10, 10}));
        host().refresh();
        ASSERT_FALSE(live->isSelected());
    }
    void saveSettings() {
        const std::size_t told = service.frames(FrameCommand::CAMERA_CHANGED).size();
        tapText("Done");
        ASSERT_TRUE(turnUntil([&] { return service.frames(FrameCommand::CAMERA_CHANGED).size() > told; }));
    }
    void goBack() {
        tap({53, 1138 - 84});
        host().refresh(3);
    }
    void expectFilming(bool isFilming) {
        host().refresh(3);
        EXPECT_EQ(account->getOwnCamera().isOn(), isFilming);
        EXPECT_EQ(isShown("Stopped"), !isFilming);
    }

    bool waitForPicture() {
        const auto last = CameraSnapshot::getInstance()->get();
        return turnUntil([&] {
            const auto picture = CameraSnapshot::getInstance()->get();
            return picture && picture != last;
        });
    }
    /// What a viewer who comes now is told.
    bool waitForWidth(int width) {
        const StreamReader reader = CameraServer::getInstance()->attachReader();
        return turnUntil([&] {
            const auto header = reader.getHeader();
            return header && header->width == width;
        });
    }
    /// Where the white block of the test picture is along the page's lower edge, and how bright: the bar dims it.
    std::pair<std::ptrdiff_t, int> findBlock() {
        const std::vector<Color4B> screen = surface().readPicture();
        std::pair<std::ptrdiff_t, int> brightest;
        for (std::size_t row = 0; row < screen.size() / 640; ++row)
            if (const int green = screen[row * 640 + 4].g; green > brightest.second)
                brightest = {row, green};
        return brightest;
    }
    static std::ptrdiff_t countThreads() {
        return std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
    }
};

TEST_F(CameraMainTest, LeavesNothingBehindHoweverOftenItIsEntered) {
    signInAsCamera();
    std::ptrdiff_t threads = 0;
    for (int round = 0; round < 10; ++round) {
        SCOPED_TRACE(round);
        edit(MYJson::objectValue);
        ASSERT_TRUE(waitForPicture());
        EXPECT_TRUE(surface().isSideways());
        EXPECT_FALSE(TcpListener(LocalCameraServer::PORT).isOpen());

        goToModeChange();
        host().refresh(3);
        EXPECT_FALSE(surface().isSideways());
        EXPECT_FALSE(CameraController::getInstance());
        EXPECT_FALSE(HubContral::getInstance());
        EXPECT_TRUE(TcpListener(LocalCameraServer::PORT).isOpen());
        if (round == 0)
            threads = countThreads(); // with those that the program keeps
        EXPECT_LE(countThreads(), threads);
        openMainScreen(CAMERA_MODE);
        host().refresh(3);
    }
    openMainScreen(CAMERA_MODE); // takes the camera over
    host().refresh(3);
    EXPECT_TRUE(waitForPicture());
    EXPECT_FALSE(TcpListener(LocalCameraServer::PORT).isOpen());
    signOff();
    goToModeChoice();
    host().refresh(3);
    EXPECT_FALSE(CameraController::getInstance());
}

TEST_F(CameraMainTest, FilmsAsSoonAsThereIsACamera) {
    signInAsCamera();
    edit(MYJson::objectValue);
    ASSERT_TRUE(waitForPicture());
    const auto hasCamera = [] { return !CameraController::getInstance()->getCameraNames().empty(); };
    const auto countSizes = [this] { return account->getOwnCamera().parameters.backVideo.sizes.get().size(); };
    for (const bool isBehindSettings : {false, true}) {
        SCOPED_TRACE(isBehindSettings);
        GatewayHost = "192.0.2.1"; // as if the service were real: the test picture is no camera
        ASSERT_TRUE(turnUntil([&] { return !hasCamera(); }));
        if (isBehindSettings) {
            EXPECT_EQ(countSizes(), 3U) << "or saved settings would lose the chosen one";
            edit(MYJson::objectValue); // as if there had never been one
            tap({320, 569});           // shows the bars
            host().refresh(60);
            tap({40, 1138 - 967});
            ASSERT_TRUE(turnUntil([] { return isShown("Camera Name") && !isBusy(); }));
        }
        GatewayHost = service.address();
        EXPECT_TRUE(turnUntil(hasCamera));
        EXPECT_TRUE(waitForPicture());
        if (isBehindSettings) {
            tapText("Done");
            ASSERT_TRUE(waitForText("Idle"));
        }
        EXPECT_EQ(countSizes(), 3U);
    }
}

TEST_F(CameraMainTest, SavedSettingsCountAtOnce) {
    signInAsCamera();
    edit(MYJson::objectValue);
    EXPECT_TRUE(waitForWidth(640));
    MYJson::Value parameters;
    parameters["use_back_camera"] = 1;
    parameters["video_bandwidth"] = 1;
    parameters["back_video_size"] = "1280:720";
    parameters["back_video_bitrate"] = 99; // which no list has
    parameters["back_video_framerate"] = 14;
    edit(parameters);
    EXPECT_TRUE(waitForWidth(1280));
    EXPECT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::CAMERA_EDIT).empty() && isShown("Idle"); }));
    const auto isReply = [](const Json::Value& entry) {
        return ServiceProcess::commandOf(entry) == FrameCommand::CAMERA_EDIT && entry["destination"] == VIEWER &&
               entry["body"]["status"] == 1;
    };
    EXPECT_TRUE(service.waitFor(isReply, 2));

    receiveFrom(FrameCommand::CAMERA_EDIT, R"({"cameraId":57,"parameters":"{}"})"); // another camera's
    EXPECT_TRUE(account->getOwnCamera().isOn());
}

TEST_F(CameraMainTest, TheProgramsOwnViewerPlaysIt) {
    signInAsCamera();
    edit(MYJson::objectValue);
    PlayingPage page(CAMERA);
    LinuxTcpClient viewer(LinuxNetMgr::getInstance()->getRelayPage());
    viewer.open("127.0.0.1", LocalCameraServer::PORT);
    ASSERT_TRUE(turnUntil([&] { return page.getFrames().size() >= 25; }));
    EXPECT_TRUE(page.getFrames()[0].isKeyFrame());
    EXPECT_EQ(page.header->width, 640);
}

TEST_F(CameraMainTest, RelaysToAViewerUntilHeHasEnough) {
    signInAsCamera();
    edit(MYJson::objectValue);
    receiveFrom(FrameCommand::RELAY_CONTROL, R"({"command":1,"cameraInfo":{"id":57}})"); // a hub's
    receiveFrom(FrameCommand::RELAY_CONTROL, R"({"command":1,"cameraInfo":{"id":80}})");
    ASSERT_TRUE(turnUntil([this] { return service.frames(FrameCommand::RELAY_MEDIA).size() >= 10; }));
    EXPECT_TRUE(waitForText("Rec"));
    receiveFrom(FrameCommand::RELAY_CONTROL, R"({"command":3,"cameraId":80})");
    EXPECT_TRUE(waitForText("Idle"));
}

TEST_F(CameraMainTest, TheFirstViewerKeepsThePicture) {
    constexpr int ANOTHER = 34;
    constexpr char START[] = R"({"command":1,"cameraInfo":{"id":80}})";
    constexpr char STOP[] = R"({"command":3,"cameraId":80})";
    signInAsCamera();
    edit(MYJson::objectValue);
    receiveFrom(FrameCommand::RELAY_CONTROL, START);
    receiveFrom(FrameCommand::RELAY_CONTROL, START, ANOTHER);
    receiveFrom(FrameCommand::RELAY_CONTROL, STOP, ANOTHER);
    const auto countHeaders = [this] {
        return std::ranges::count_if(service.frames(FrameCommand::RELAY_MEDIA), [](const Json::Value& frame) {
            return frame["destination"] == VIEWER && frame["hex"].asString().starts_with("01");
        });
    };
    ASSERT_TRUE(
        turnUntil([&] { return countHeaders() == 1 && service.frames(FrameCommand::RELAY_MEDIA).size() > 10; }));
    // He begins anew, and gets a stream that nothing disturbs.
    receiveFrom(FrameCommand::RELAY_CONTROL, STOP);
    receiveFrom(FrameCommand::RELAY_CONTROL, START);
    ASSERT_TRUE(turnUntil([&] { return countHeaders() == 2; }));

    std::vector<std::string> told;
    for (const Json::Value& frame : service.frames(FrameCommand::RELAY_CONTROL)) {
        const Json::Value& body = frame["body"];
        told.push_back(frame["destination"].asString() + ' ' + body["status"].asString() +
                       body["isWatched"].asString() + body["signal"].asString());
    }
    EXPECT_THAT(told, testing::ElementsAre("33 1", "34 01", "33 1"));
    receiveFrom(FrameCommand::RELAY_CONTROL, STOP);
    receiveFrom(FrameCommand::RELAY_CONTROL, START, ANOTHER);
    EXPECT_TRUE(
        turnUntil([this] { return service.frames(FrameCommand::RELAY_MEDIA).back()["destination"] == ANOTHER; }));
}

TEST_F(CameraMainTest, IsSignedOutWhenSomebodyHasDeletedIt) {
    signInAsCamera();
    tap({40, 1053});
    push("camera remove", R"({"id":57})");
    EXPECT_TRUE(waitForPicture());
    push("camera remove", R"({"id":80})");
    EXPECT_TRUE(turnUntil([] { return !CameraController::getInstance(); }));
    EXPECT_TRUE(service.waitForFrame(FrameCommand::USER_LOGOUT, 1, [this] { host().refresh(); }));
    account->setOwnCameraInfo(R"({"cameraInfo":{"id":80,"parameters":"{}"}})");
    EXPECT_FALSE(account->getOwnCamera().isOn()) << "a new camera, which nobody has switched on";
    EXPECT_FALSE(loadStoredSession()) << "or the program's next start shows the home to whoever has the device";
    tapText("Quillbeam Pro Console");
    EXPECT_TRUE(waitForText("Username/Email")) << "so does the page for the next mode";
}

TEST_F(CameraMainTest, CanBeSignedOutWithoutALine) {
    recordEvents();
    for (const char* server : {"gateway", "application"}) {
        const std::string name = std::string(R"("server":")") + server + '"';
        service.follow(R"({"do":"behave","manner":"refusing",)" + name + '}');
        service.follow(R"({"do":"drop",)" + name + '}');
    }
    DetectReport::getInstance()->setMotion(true); // there is something to be stored
    tap({40, 1138 - 967});
    ASSERT_TRUE(waitForText("Logout"));
    tapText("OK"); // there is no server
    host().refresh(30);
    tapText("Logout");
    host().refresh(3);
    EXPECT_FALSE(CameraController::getInstance());
    EXPECT_FALSE(HubContral::getInstance());

    service.follow(R"({"do":"behave","manner":"usual","server":"gateway"})");
    ASSERT_TRUE(turnUntil([] { return ServerChangeMgr::getInstance()->isReady(); }));
    host().refresh(60);
    EXPECT_EQ(service.requests({FrameCommand::FIND_SERVER, FrameCommand::USER_RELOGIN}).size(), 1U)
        << "only the first sign-in's";
}

TEST_F(CameraMainTest, ARecordingOfAnEventReachesTheStorage) {
    recordEvents();
    const auto isStored = [](const Json::Value& entry) { return entry["event"] == "stored"; };
    DetectReport::getInstance()->setMotion(true);
    EXPECT_TRUE(turnUntil([&] { return !service.entries(isStored).empty(); }, std::chrono::seconds(60)));
}

TEST_F(CameraMainTest, SaysRecOnlyWhileItIsOn) {
    recordEvents();
    push("camera add", R"({"id":80,"type":1,"name":"Old Phone","parameters":"{}","addr_id":)" +
                           std::to_string(getClientAddrId()) + "}");
    tap({40, 1138 - 1070});
    ASSERT_TRUE(waitForText("This device"));
    EXPECT_TRUE(waitForText("Rec"));
    receiveFrom(FrameCommand::CAMERA_EDIT, R"({"cameraId":80,"parameters":"{\"is_live\":0}"})");
    EXPECT_TRUE(waitForText("Idle"));
}

TEST_F(CameraMainTest, DoesNotSayRecWithoutPictures) {
    recordEvents();
    CameraControllerLinux silent([] { return std::vector<CameraDevice>(); },
                                 std::make_unique<AudioController>(CAACEncoder::Framing::RAW));
    silent.start();
    EXPECT_TRUE(waitForText("Idle"));
}

TEST_F(CameraMainTest, ItsButtonsAreWhereTheUserHoldsThem) {
    signInAsCamera();
    const struct {
        double x;
        double y;
        Vec2 liveSwitch;
    } cases[] = {{0, -1, {85, 40}}, {0, 1, {555, 1098}}, {-1, 0, {40, 1053}}};
    for (const auto& [x, y, liveSwitch] : cases) {
        SCOPED_TRACE(testing::Message() << x << ' ' << y);
        Acceleration sample;
        sample.x = x;
        sample.y = y;
        AccelerometerDispatcher::getInstance().accelerometer(sample);
        tap(liveSwitch);
        EXPECT_TRUE(waitForText("Idle"));
        EXPECT_TRUE(waitForPicture());
        tap(liveSwitch);
        EXPECT_TRUE(waitForText("Stopped"));
    }
}

TEST_F(CameraMainTest, KeepsTheMachineAwakeAsLongAsItIsACameraOrAHub) {
    struct Machine : NativeProxy {
        void setKeptAwake(bool isKept) override { isKeptAwake = isKept; }
        bool isKeptAwake = false;
    } machine;
    NativeProxy::setInstance(&machine);
    signInAsCamera();
    EXPECT_TRUE(machine.isKeptAwake);
    for (const DeviceMode mode : {VIEWER_MODE, HUB_MODE, VIEWER_MODE}) {
        openMainScreen(mode);
        host().refresh(3);
        EXPECT_EQ(machine.isKeptAwake, isCameraOrHub(mode)) << mode;
    }
    NativeProxy::setInstance(nullptr);
}

TEST_F(CameraMainTest, ItsLightGoesOutWithIt) {
    // A light among the machine's devices, which only this test sees.
    std::error_code error; // an ordinary user may mount, but not write there
    if (::unshare(CLONE_NEWNS) != 0 || ::mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 ||
        ::mount("tmpfs", "/sys/class", "tmpfs", 0, nullptr) != 0 ||
        !std::filesystem::create_directories("/sys/class/leds/white:flash", error))
        GTEST_SKIP() << "No devices for a test alone";
    const auto isLit = [] { return NightLight().isOn(); };
    std::ofstream("/sys/class/leds/white:flash/brightness") << 0;
    class Machine : public NativeProxy {
        bool isTorchAvailable() override { return true; }
    } machine;
    NativeProxy::setInstance(&machine);

    signInAsCamera();
    MYJson::Value parameters;
    parameters["use_back_camera"] = 1;
    parameters["torch_mode"] = 1;
    edit(parameters);
    const Vec2 button(600, 1068);
    for (const char* end : {"live switch", "mode change"}) {
        SCOPED_TRACE(end);
        tap(button);
        EXPECT_TRUE(isLit());
        parameters["motion_sensitivity"] = 3;
        edit(parameters);
        EXPECT_TRUE(isLit()) << "the user's choice outlasts new settings";
        if (std::string(end) == "live switch")
            tap({40, 1053});
        else
            goToModeChange();
        host().refresh(3);
        EXPECT_FALSE(isLit());
    }
    NativeProxy::setInstance(nullptr);
}

TEST_F(CameraMainTest, APreviewThatSleepsSaysThatTheCameraIsOn) {
    constexpr char TEXT[] = "The camera is on.\nTouch the screen to see its picture.";
    signInAsCamera();
    host().clock().advance(std::chrono::seconds(61));
    host().refresh(3);
    EXPECT_FALSE(isShown(TEXT));
    edit(MYJson::objectValue);
    ASSERT_TRUE(waitForText(TEXT));
    tap({320, 569});
    host().refresh();
    EXPECT_FALSE(isShown(TEXT));
    EXPECT_TRUE(waitForPicture());
}

TEST_F(CameraMainTest, TheWayBackFromItsSettingsLeadsToTheSameCamera) {
    signInAsCamera();
    edit(MYJson::objectValue);
    const CameraController* camera = CameraController::getInstance();
    tap({40, 1138 - 967});
    ASSERT_TRUE(waitForText("Camera Name"));
    EXPECT_FALSE(surface().isSideways());
    EXPECT_TRUE(waitForPicture());
    tapText("Done");
    ASSERT_TRUE(waitForText("Idle"));
    EXPECT_EQ(CameraController::getInstance(), camera);
    EXPECT_TRUE(surface().isSideways());

    const std::ptrdiff_t place = findBlock().first;
    EXPECT_TRUE(turnUntil([&] { return findBlock().first != place; }));
    EXPECT_TRUE(turnUntil([&] { return findBlock().second > 200; })); // the bars have gone
    tap({320, 569});
    EXPECT_TRUE(turnUntil([&] { return findBlock().second < 200; }));
}

TEST_F(CameraMainTest, StaysWithItsHubThoughItsRecordIsRefused) {
    service.follow(answerTo(FrameCommand::USER_LOGIN, R"("change":{"modeInfo":{"cameraInfo":{"hub_id":12}}})"));
    service.follow(answerTo(FrameCommand::CAMERA_GET, R"("refuse":{"message":"Not now"})"));
    signInAsCamera();
    tap({40, 1138 - 967});
    ASSERT_TRUE(waitForText("Not now"));
    tapText("OK");
    ASSERT_TRUE(turnUntil([] { return isShown("Camera Name") && !isBusy(); }));
    saveSettings();
    EXPECT_EQ(service.frames(FrameCommand::CAMERA_CHANGED).back()["body"]["hub_id"], 12);
}

TEST_F(CameraMainTest, SettingsThatWereLeftBeforeTheReplyCountAsTheServiceHasThem) {
    const struct {
        const char* reply;
        bool isEditedMeanwhile;
        bool isFilming;
    } cases[] = {{R"({"status":1})", false, false}, {R"({"status":0})", false, true}, {R"({"status":1})", true, true}};
    for (const auto& [reply, isEditedMeanwhile, isFilming] : cases) {
        SCOPED_TRACE(testing::Message() << reply << isEditedMeanwhile);
        if (!OwnCameraPage::getInstance())
            signInAsCamera();
        service.follow(R"({"do":"forget"})");
        switchOffInSettings();
        saveSettings();
        goBack();
        if (isEditedMeanwhile)
            edit(MYJson::objectValue);
        receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, reply);
        receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":1})"); // to another edit
        expectFilming(isFilming);
    }
}

TEST_F(CameraMainTest, SettingsThatWereLeftBeforeTheyWereSentCountForNobody) {
    signInAsCamera();
    switchOffInSettings();
    for (int i = 0; i < 6; ++i) // the edit waits for its turn
        queueForServer(FrameCommand::HUB_LIST);
    tapText("Done");
    goBack();
    queueForServer(FrameCommand::GET_TIMEZONE);
    ASSERT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::GET_TIMEZONE).empty(); }));
    EXPECT_TRUE(service.frames(FrameCommand::CAMERA_CHANGED).empty());
    receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":1})"); // to another edit
    expectFilming(true);
}

TEST_F(CameraMainTest, StopsWhenItIsSavedAgainBeforeTheReplyToSwitchingItOff) {
    signInAsCamera();
    switchOffInSettings();
    saveSettings();
    goBack();
    tap({40, 1138 - 967});
    ASSERT_TRUE(turnUntil([] { return isShown("Camera Name") && !isBusy(); }));
    saveSettings();
    receive(FrameCommand::CAMERA_EDIT, FRAME_REPLY, R"({"status":1})");
    expectFilming(false);
}

TEST_F(CameraMainTest, StopsWhenTheReplyToSwitchingItOffIsLostWithTheConnection) {
    signInAsCamera();
    switchOffInSettings();
    saveSettings();
    goBack();
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([this] { return !account->getOwnCamera().isOn(); }));
    expectFilming(false);
}

TEST_F(CameraMainTest, FollowsSettingsWhoseReplyWasLostWithTheConnection) {
    signInAsCamera();
    // Each start of the camera is told to the service by an edit without a change.
    const auto countStarts = [this] {
        return std::ranges::count_if(service.frames(FrameCommand::CAMERA_EDIT),
                                     [](const Json::Value& frame) { return frame["body"].size() == 1; });
    };
    const struct {
        const char* parameters;
        int starts;
    } cases[] = {{R"({"is_live":1})", 1},
                 {R"({"is_live":1,"alarm_mode":1})", 2},
                 {R"({"is_live":1,"alarm_mode":1,"sensor_type":1})", 2}}; // viewers would lose the picture
    for (const auto& [parameters, starts] : cases) {
        SCOPED_TRACE(parameters);
        MYJson::Value camera;
        camera["cameraId"] = CAMERA;
        camera["parameters"] = parameters;
        requestFromServer(FrameCommand::CAMERA_EDIT, jsonToString(camera));
        ASSERT_TRUE(turnUntil([&] {
            return service.frames(FrameCommand::CAMERA_EDIT).back()["body"]["parameters"] == std::string(parameters);
        }));
        loseConnection();
        expectFilming(true);
        host().refresh(90);
        EXPECT_TRUE(turnUntil([&] { return countStarts() >= starts; }, std::chrono::seconds(10)));
        EXPECT_EQ(countStarts(), starts);
    }
}

TEST_F(CameraMainTest, ItsOwnSwitchHoldsThoughTheLineWasDown) {
    signInAsCamera();
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    account->getCameraData()->setLive(true); // as its switch, which may have slid out meanwhile
    OwnCameraPage::getInstance()->restartCamera();
    const auto isTold = [this] {
        const auto edits = service.frames(FrameCommand::CAMERA_CHANGED);
        return !edits.empty() && stringToJson(edits.back()["body"]["parameters"].asString())["is_live"] == 1;
    };
    EXPECT_TRUE(turnUntil(isTold));
    expectFilming(true);
}

TEST_F(CameraMainTest, StartsWithSettingsThatWereChangedWhileItWasOff) {
    signInAsCamera();
    MYJson::Value camera;
    camera["cameraId"] = CAMERA;
    camera["parameters"] = R"({"use_back_camera":1,"video_bandwidth":1,"back_video_size":"1280:720"})";
    receiveFrom(FrameCommand::CAMERA_EDIT, jsonToString(camera));
    tap({40, 1053});
    EXPECT_TRUE(waitForWidth(1280));
}

TEST_F(CameraMainTest, BarsThatSlidWhenAnotherPageCameAreThereAgain) {
    signInAsCamera();
    tap({320, 569});
    host().refresh(25);
    openOwnCameraSettings(dynamic_cast<BaseLayout&>(*OwnCameraPage::getInstance()));
    ASSERT_TRUE(waitForText("Camera Name"));
    goBack();
    tap({40, 1053});
    EXPECT_TRUE(waitForText("Idle")) << "the switch lies where the user sees it";
}

TEST_F(CameraMainTest, ChangedSettingsOutlastALookAtTheSchedule) {
    signInAsCamera();
    tap({40, 1138 - 967});
    ASSERT_TRUE(waitForText("Camera Name"));
    tapText("Camera Name");
    ASSERT_TRUE(turnUntil([this] { return surface().getEditedField() != nullptr; }));
    surface().getEditedField()->type(" in the Attic");
    surface().getEditedField()->pressReturn();
    host().refresh(30);
    tapText("Schedule");
    ASSERT_TRUE(waitForText("SCHEDULE"));
    ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    tap({53, 1138 - 84});
    const std::size_t asked = service.frames(FrameCommand::SUBSCRIPTION_LIST).size();
    ASSERT_TRUE(turnUntil([&] { return service.frames(FrameCommand::SUBSCRIPTION_LIST).size() > asked && !isBusy(); }));
    EXPECT_TRUE(isShown("Old Phone in the Attic"));
}

} // namespace
