#include "app/player/VideoPlayView.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/StringHelpers.h"
#include "app/home/CameraEdit.h"
#include "app/media/player/PlayerOptions.h"
#include "app/media/sound/CAACDecoder.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/account/ServerRequests.h"
#include "app/shell/platform/CallBar.h"
#include "app/shell/platform/CallScreenLinux.h"
#include "app/shell/platform/PhotoAlbum.h"
#include "app/shell/platform/RemoteNotification.h"
#include "app/ui/widgets/PopListView.h"
#include "engine/core/DesktopKeys.h"
#include "engine/core/EventAcceleration.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventScroll.h"
#include "engine/platform/AccelerometerDispatcher.h"
#include "engine/platform/FileUtils.h"
#include "engine/ui/WheelScrolling.h"
#include "tests/support/HomeTest.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/NetworkNamespace.h"
#include "tests/support/OwnTimeClock.h"
#include "tests/support/SoundServer.h"
#include "tests/support/Tone.h"

#include <gio/gio.h>
#include <gmock/gmock.h>

#include <filesystem>
#include <set>

using namespace engine;
using namespace std::chrono_literals;

namespace {

constexpr char ABSENT[] = "Camera Connect Timeout";
constexpr char WATCHED[] = "Somebody else is watching";
constexpr Vec2 FULL_SCREEN_BUTTON(586, 35);
constexpr Vec2 SOUND_BUTTON(54, 35);
constexpr Vec2 RECORD_BUTTON(416, 35);
// In full screen, which lies on its side here
constexpr Vec2 TALK_BUTTON(40, 54);
constexpr Vec2 RECORD_BUTTON_ON_SIDE(600, 797);
constexpr Vec2 PREVIOUS_BUTTON(40, 740);
constexpr Vec2 LIVE_BUTTON(40, 228);
constexpr Vec2 CALL_TALK_BUTTON(540, 100);
constexpr Vec2 CAMERA_SWITCH(600, 1138 - 163); // likewise in full screen

/// Somebody watches the household's cameras.
class VideoPlayViewTest : public HomeTest {
protected:
    enum Camera { FRONT_DOOR = 57, LIVING_ROOM = 58, DRIVEWAY = 60, GARDEN = 63 };
    using enum RelayCommand;

    VideoPlayViewTest() { BaseLayout::listenToKeys(); }

    void tell(Camera camera, const std::string& member, const std::string& value) {
        ASSERT_NE(service.follow(R"({"do":"camera","camera":)" + std::to_string(camera) + ",\"" + member + "\":\"" +
                                 value + "\"}"),
                  -1);
    }
    /// In the local network, before the sign-in. Each test process has an address of its own for that.
    void placeNearby(Camera camera) {
        const std::string address = service.address();
        const std::size_t dot = address.find('.', 4);
        const int network = std::stoi(address.substr(4, dot)) + 64;
        tell(camera, "address", "127." + std::to_string(network) + address.substr(dot));
    }
    /// As its announcements do.
    void noticeFrontDoor() const {
        LanDevice device;
        device.address = "127.0.0.1";
        device.serialNumber = "X1-2203-00417";
        account->addOrUpdateLanDevice(device);
    }
    void open(const std::string& camera) {
        signIn();
        tapText(camera);
    }

    static Node* find(Node& node, const std::string& name) {
        if (node.getName() == name)
            return &node;
        for (Node* child : node.getChildren())
            if (Node* found = find(*child, name))
                return found;
        return nullptr;
    }

    /// The picture moves, and nothing lies on it.
    bool plays(std::chrono::seconds limit = 100s) {
        std::set<std::size_t> pictures;
        return turnUntil(
            [&] {
                if (isShown("Connecting...") || isWaiting())
                    pictures.clear();
                else
                    pictures.insert(digestOfPicture());
                return pictures.size() > 3;
            },
            limit);
    }
    /// For tests that don't draw the picture.
    bool connects() {
        return turnUntil([] { return GlobalMethod::getMainPage() == PageId::LIVE_VIEW && !isShown("Connecting..."); },
                         100s);
    }
    static bool isWaiting() { return find(*screen(), LoadingLayer::NAME) != nullptr; }

    std::size_t digestOfPicture() {
        const std::vector<Color4B> screen = surface().readPicture();
        std::size_t digest = 0;
        for (int y = 150; y < 460; y += 8) // below the time
            for (int x = 5; x < 640; x += 8)
                digest = digest * 31 + screen[y * 640 + x].r;
        return digest;
    }

    std::ptrdiff_t count(RelayCommand command) const {
        return std::ranges::count_if(service.frames(FrameCommand::RELAY_CONTROL), [command](const Json::Value& frame) {
            return frame["body"]["command"] == static_cast<int>(command);
        });
    }
    bool waitFor(RelayCommand command) {
        return turnUntil([&] { return count(command) > 0; });
    }

    /// What the cameras were told by a command, in hexadecimal for bytes.
    std::vector<std::string> told(FrameCommand command) const {
        std::vector<std::string> bodies;
        for (const Json::Value& frame : service.frames(command))
            bodies.push_back(frame.isMember("hex") ? frame["hex"].asString() : frame["text"].asString());
        return bodies;
    }
    /// What the camera hears.
    std::vector<std::int16_t> heard() const {
        CAACDecoder decoder;
        std::vector<std::int16_t> heard;
        for (const std::string& body : told(FrameCommand::PLAYER_SOUND))
            if (body != "\2")
                std::ranges::copy(decoder.decode(hexToBytes(body).substr(1)), std::back_inserter(heard));
        return heard;
    }
    /// In hertz; 0 when that isn't a tone.
    int heardPitch() const { return pitchOf(heard(), SoundServer::MICROPHONE_RATE); }

    /// A reply from an address, 0 for the service.
    static void answer(FrameCommand command, const std::string& body, int source, int number = 0) {
        EventCustonServerFrame frame(FRAME_PLAIN, number, source, 0, command, FRAME_REPLY, body);
        ovq::EventCustonListenerManager::getInstance()->dispatchFrame(frame);
    }

    void showFullScreen() {
        tap(FULL_SCREEN_BUTTON);
        host().refresh(2);
    }
    /// Until the camera has heard so much more.
    bool speak(SoundServer& sound, std::size_t count = 4) {
        const std::size_t before = told(FrameCommand::PLAYER_SOUND).size();
        return turnUntil(
            [&] {
                sound.speak(400);
                return told(FrameCommand::PLAYER_SOUND).size() >= before + count;
            },
            20s);
    }

    void pressBack() {
        surface().keyReleased(EventKeyboard::KeyCode::BACK);
        host().refresh();
    }
    void goHome() {
        pressBack();
        ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainPage() == PageId::HOME && isShown("Front Door"); }));
    }
    static void hold(double x, double y) {
        Acceleration sample;
        sample.x = x;
        sample.y = y;
        AccelerometerDispatcher::getInstance().accelerometer(sample);
    }
};

/// Somebody with a home for his videos.
class Album : private NativeProxy {
protected:
    Album() {
        ::setenv("HOME", m_home.path().c_str(), 1);
        ::setenv("XDG_CONFIG_HOME", m_home.path().c_str(), 1);
        setInstance(this);
    }
    ~Album() override { setInstance(nullptr); }

    std::string videos() const { return m_home.path() + "Videos"; }

private:
    void saveToPhotoAlbum(const std::string& path) override { moveToPhotoAlbum(path); }

    ::TemporaryHome m_home;
};
class ClipTest : private Album, public VideoPlayViewTest {
protected:
    static constexpr char SAVED[] = "The played video has been saved to your device's album.";

    void record(const Vec2& button) {
        tap(button);
        host().refresh();
        tapText("OK");
        const auto end = std::chrono::steady_clock::now() + 4s;
        turnUntil([&] { return std::chrono::steady_clock::now() > end; });
    }
    using Album::videos;
};

TEST_F(VideoPlayViewTest, PlaysThroughTheServiceAndTellsItWhenThatIsOver) {
    open("Front Door");
    ASSERT_TRUE(plays());
    EXPECT_EQ(count(START), 1U);
    ASSERT_TRUE(waitFor(KEEP));
    goHome();
    EXPECT_TRUE(waitFor(STOP));
    // For its tile.
    EXPECT_TRUE(fileExists(FileUtils::getInstance()->getWritablePath() + cameraPictureName(FRONT_DOOR, 9)));
}

/// Announcements in the local network reach any client on this machine, so they stay in one of the test's own.
class AnnouncedCameraTest : private NetworkNamespace, public VideoPlayViewTest {};

TEST_F(AnnouncedCameraTest, PlaysInTheLocalNetworkWithoutTheService) {
    placeNearby(FRONT_DOOR);
    signIn();
    // On a busy machine the camera may answer later than the page waits for it.
    bool isRelayed = true;
    for (int visit = 0; visit < 4 && isRelayed; ++visit) {
        const std::ptrdiff_t before = count(START);
        noticeFrontDoor();
        tapText("Front Door");
        ASSERT_TRUE(plays());
        isRelayed = count(START) > before;
        goHome();
    }
    EXPECT_FALSE(isRelayed);
}

TEST_F(AnnouncedCameraTest, PlaysThroughTheServiceWhenTheLocalNetworkFails) {
    placeNearby(FRONT_DOOR);
    signIn();
    for (const char* manner : {"refusing", "silent", "breaking off"}) {
        tell(FRONT_DOOR, "manner", manner);
        noticeFrontDoor();
        const std::ptrdiff_t before = count(START);
        tapText("Front Door");
        EXPECT_TRUE(turnUntil([&] { return count(START) > before; })) << manner;
        EXPECT_TRUE(plays()) << manner;
        goHome();
    }
}

TEST_F(AnnouncedCameraTest, FindsBackToThePhoneWhileSomebodyElseWatchesThroughTheService) {
    placeNearby(FRONT_DOOR);
    tell(FRONT_DOOR, "manner", "refusing");
    service.follow(answerTo(FrameCommand::RELAY_CONTROL, R"("refuse":{"command":1,"code":144,"isWatched":1})"));
    signIn();
    noticeFrontDoor();
    tapText("Front Door");
    ASSERT_TRUE(waitForText(WATCHED));
    bool changes = false;
    EXPECT_TRUE(turnUntil([&] {
        changes |= !isShown(WATCHED);
        return count(START) > 2;
    }));
    EXPECT_FALSE(changes);
    tell(FRONT_DOOR, "manner", "usual");
    EXPECT_TRUE(plays());
}

TEST_F(AnnouncedCameraTest, FindsBackToThePhoneWithoutTheInternet) {
    placeNearby(FRONT_DOOR);
    signIn();
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    noticeFrontDoor();
    tapText("Front Door");
    ASSERT_TRUE(plays());
    tell(FRONT_DOOR, "manner", "frozen"); // as without its Wi-Fi
    ASSERT_TRUE(waitForText("Connecting..."));
    tell(FRONT_DOOR, "manner", "usual");
    EXPECT_TRUE(turnUntil([&] {
        noticeFrontDoor(); // which a phone repeats each second
        return !isShown("Connecting...");
    }));
}

/// Somebody whose device tells him the name of its network.
class Traveller : private NativeProxy {
protected:
    Traveller() { setInstance(this); }
    ~Traveller() override { setInstance(nullptr); }

    std::string network = "Home";

private:
    std::string getNetworkName() override { return network; }
};
class TravellerTest : protected Traveller, public VideoPlayViewTest {};

TEST_F(TravellerTest, GoesOnThroughTheServiceFarFromTheCamera) {
    UsualPlayerOptions.longestSilence = 5s;
    placeNearby(GARDEN);
    signIn();
    // On a busy machine the camera may answer later than the page waits for it.
    bool isRelayed = true;
    for (int visit = 0; visit < 4 && isRelayed; ++visit) {
        if (visit > 0)
            goHome();
        const std::ptrdiff_t before = count(START);
        tapText("Garden");
        ASSERT_TRUE(plays());
        isRelayed = count(START) > before;
    }
    ASSERT_FALSE(isRelayed);

    const std::ptrdiff_t before = count(START);
    tell(GARDEN, "manner", "frozen");
    network = "Hotel"; // which gives out the same addresses
    ASSERT_TRUE(waitForText(ABSENT));
    tell(GARDEN, "manner", "refusing");
    EXPECT_TRUE(turnUntil([&] { return count(START) > before; }));
    EXPECT_TRUE(plays());
}

TEST_F(VideoPlayViewTest, PlaysACameraAtAHubFromNearbyIfItCan) {
    placeNearby(GARDEN);
    signIn();
    for (const char* manner : {"usual", "UDP only", "refusing"}) {
        tell(GARDEN, "manner", manner);
        const bool isRefused = std::string(manner) == "refusing";
        bool isRelayed = !isRefused;
        // On a busy machine the camera may answer later than the page waits for it.
        for (int visit = 0; visit < 4 && isRelayed != isRefused; ++visit) {
            const std::ptrdiff_t before = count(START);
            tapText("Garden");
            EXPECT_TRUE(plays()) << manner;
            isRelayed = count(START) > before;
            goHome();
        }
        EXPECT_EQ(isRelayed, isRefused) << manner;
    }
}

TEST_F(VideoPlayViewTest, IsHeardOnceTheUserWantsIt) {
    const SoundServer speaker(WritablePath);
    placeNearby(GARDEN);
    signIn();
    // One goes through the service, the other comes straight from the camera. Each second sounds a tone of its own.
    for (const auto& [camera, pitch] : {std::pair{"Front Door", 554}, {"Garden", 659}}) {
        tapText(camera);
        ASSERT_TRUE(connects());
        speaker.hear();
        host().refresh(30);
        for (const std::int16_t sample : speaker.hear())
            ASSERT_EQ(sample, 0) << camera;
        tap(SOUND_BUTTON);
        std::vector<std::int16_t> heard;
        const auto isTone = [&, pitch = pitch] {
            std::ranges::copy(speaker.hear(), std::back_inserter(heard));
            const int heardPitch = pitchOf(heard, SoundServer::SAMPLE_RATE);
            if (heardPitch > 0) // at first, and on a busy machine, the sound runs after the pictures
                heard.clear();
            return std::abs(heardPitch - pitch) < pitch / 9;
        };
        EXPECT_TRUE(turnUntil(isTone, 100s)) << camera;
        goHome();
    }
}

TEST_F(VideoPlayViewTest, LeavesNoQuestionBehind) {
    open("Front Door");
    ASSERT_TRUE(connects());
    tap(RECORD_BUTTON);
    ASSERT_TRUE(isShown("OK"));
    ::goHome(); // as when a door bell or the service opens another page
    host().refresh(2);
    surface().keyReleased(EventKeyboard::KeyCode::ENTER);
    host().refresh();
    EXPECT_FALSE(isShown("OK"));
}

TEST_F(VideoPlayViewTest, SaysThatAnIpCameraIsAwayAndGoesOnWhenItIsBack) {
    UsualPlayerOptions.longestSilence = 5s;
    placeNearby(GARDEN);
    signIn();
    CameraRecord camera = account->getCameraById(GARDEN);
    camera.type = IP_CAMERA;
    openLiveView(camera);
    ASSERT_TRUE(plays());
    tell(GARDEN, "manner", "frozen");
    ASSERT_TRUE(turnUntil([] { return isShown(ABSENT); }, 60s));
    EXPECT_FALSE(isWaiting());
    tell(GARDEN, "manner", "usual");
    host().clock().advance(5s); // until the next try
    EXPECT_TRUE(plays());
}

TEST_F(VideoPlayViewTest, GoesOnWhileNobodyAnswers) {
    signIn();
    LoopbackServer silence;
    silence.refuseToAnswer();
    CameraRecord camera = account->getCameraById(GARDEN);
    camera.ipAddress = "127.0.0.1";
    camera.rtspPort = silence.port();
    std::chrono::steady_clock::duration longest{};
    for (const int type : {IP_CAMERA, HUB_CAMERA}) {
        camera.type = type;
        openLiveView(camera);
        for (int i = 0; i < 200; ++i) {
            if (i == 150)
                ::goHome();
            const auto start = OwnTimeClock::now();
            host().refresh();
            longest = std::max(longest, OwnTimeClock::now() - start);
        }
    }
    EXPECT_LT(longest, 800ms);
}

TEST_F(VideoPlayViewTest, AsksAgainUnlessTheCameraIsAbsent) {
    service.follow(answerTo(FrameCommand::RELAY_CONTROL, R"("times":2,"refuse":{"command":1,"code":7})"));
    open("Front Door");
    EXPECT_TRUE(plays());
    EXPECT_EQ(count(START), 3U);

    goHome();
    tell(FRONT_DOOR, "manner", "absent");
    tapText("Front Door");
    ASSERT_TRUE(waitForText(ABSENT));
    EXPECT_FALSE(isWaiting());
    tell(FRONT_DOOR, "manner", "usual");
    service.follow(pushOf(FrameCommand::RELAY_CONTROL, R"("body":{"cameraId":57,"signal":1})"));
    EXPECT_TRUE(plays());
}

TEST_F(VideoPlayViewTest, WaitsUntilNobodyElseWatches) {
    // The first try to start, its stop, and the second one.
    service.follow(
        answerTo(FrameCommand::RELAY_CONTROL, R"("times":3,"refuse":{"command":1,"code":144,"isWatched":1})"));
    open("Front Door");
    ASSERT_TRUE(waitForText(WATCHED));
    EXPECT_FALSE(isWaiting());
    bool changes = false;
    EXPECT_TRUE(turnUntil(
        [&] {
            changes |= isShown("Connecting...");
            return !isShown(WATCHED);
        },
        60s));
    EXPECT_FALSE(changes);
    EXPECT_EQ(count(START), 3U);
}

TEST_F(VideoPlayViewTest, AsksOnceWhileTheCameraEndsTheStreamBefore) {
    tell(FRONT_DOOR, "manner", "busy"); // it doesn't answer
    open("Front Door");
    ASSERT_TRUE(waitFor(START));
    service.follow(pushOf(FrameCommand::RELAY_CONTROL, R"("body":{"cameraId":57,"signal":1})"));
    host().refresh(60);
    EXPECT_EQ(count(START), 1U);
    goHome();
    EXPECT_TRUE(waitFor(STOP)); // or it would still be busy with this request when he comes back
}

TEST_F(VideoPlayViewTest, ShowsWhenThePictureWasTaken) {
    ::setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    const Clock::TimePoint summerTime(1774746000s); // begins
    ManualClock& clock = host().clock();
    clock.set(summerTime - 12s);
    open("Front Door");
    ASSERT_TRUE(turnUntil(
        [&] {
            clock.set(summerTime - 2s); // the connection takes its time
            return !isShown("Connecting...");
        },
        100s));
    EXPECT_TRUE(isShown("03/29/26 01:59:58"));
    clock.set(summerTime + 60s); // the picture isn't the latest any more
    EXPECT_TRUE(turnUntil(
        [] { return std::ranges::any_of(texts(), [](const auto& text) { return text.starts_with("03/29/26 03:0"); }); },
        20s));
}

TEST_F(VideoPlayViewTest, RecoversFromASilence) {
    open("Front Door");
    ASSERT_TRUE(plays());
    tell(FRONT_DOOR, "manner", "frozen");
    const auto end = std::chrono::steady_clock::now() + 15s;
    EXPECT_TRUE(turnUntil(isWaiting));
    turnUntil([&] { return std::chrono::steady_clock::now() > end; });
    tell(FRONT_DOOR, "manner", "usual");
    EXPECT_TRUE(plays());
    tell(FRONT_DOOR, "manner", "restarted");
    EXPECT_TRUE(plays());
}

TEST_F(VideoPlayViewTest, TurnsACameraOnAndOff) {
    open("Living Room");
    ASSERT_TRUE(isShown("The camera is off, do you want to turn on now?"));
    EXPECT_TRUE(isShown("Standby"));
    tapText("Cancel");
    EXPECT_TRUE(isShown(ABSENT));
    goHome();
    tapText("Living Room");
    tapText("OK");
    ASSERT_TRUE(plays());

    tap(FULL_SCREEN_BUTTON);
    host().refresh();
    tap(CAMERA_SWITCH);
    ASSERT_TRUE(waitForText("Standby"));
    service.follow(
        pushOf(FrameCommand::RELAY_CONTROL, R"("body":{"cameraId":58,"signal":1})")); // the end of its stream
    host().refresh(60);
    EXPECT_TRUE(isShown("Standby"));
}

TEST_F(VideoPlayViewTest, OnlyTheAnswerToItsOwnSwitchTurnsTheCamera) {
    constexpr char DONE[] = R"({"status":1})";
    open("Front Door");
    ASSERT_TRUE(connects());
    answer(FrameCommand::CAMERA_EDIT, DONE, 9); // to a page that was left
    host().refresh(2);
    EXPECT_FALSE(isShown("Standby"));
    queueForCamera(10, FrameCommand::CAMERA_EDIT, "{}");
    ASSERT_TRUE(service.waitForFrame(FrameCommand::CAMERA_EDIT, 1, [this] { host().refresh(); }));
    const int earlier = service.frames(FrameCommand::CAMERA_EDIT).front()["sequence"].asInt();

    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("refuse":{"code":144},"delay":1)"));
    showFullScreen();
    tap(CAMERA_SWITCH);
    host().refresh();
    ASSERT_TRUE(isBusy());
    answer(FrameCommand::CAMERA_EDIT, DONE, 11);         // from another camera
    answer(FrameCommand::CAMERA_EDIT, DONE, 0, earlier); // from the service in its place
    host().refresh(2);
    EXPECT_TRUE(isBusy());
    EXPECT_FALSE(isShown("Standby"));
    EXPECT_TRUE(waitForText("The camera is offline currently."));
}

TEST_F(VideoPlayViewTest, HearsWhyACameraIsNotSwitchedWhateverTheServiceCallsItself) {
    service.follow(R"({"do":"unkind","is":true})");
    service.follow(answerTo(FrameCommand::CAMERA_EDIT, R"("refuse":{"code":144})"));
    open("Front Door");
    ASSERT_TRUE(connects());
    showFullScreen();
    tap(CAMERA_SWITCH);
    EXPECT_TRUE(waitForText("The camera is offline currently."));
    EXPECT_FALSE(isBusy());
}

TEST_F(VideoPlayViewTest, SwitchesTheCameraAndLeavesItsOtherSettings) {
    open("Front Door");
    ASSERT_TRUE(connects());
    showFullScreen();
    const auto getListed = [this] { return account->getCameraById(FRONT_DOOR); };
    bool isOn = true;
    const auto expectSwitched = [&](const std::string& name) {
        tap(CAMERA_SWITCH);
        isOn = !isOn;
        ASSERT_TRUE(turnUntil([&] { return isShown("Standby") != isOn; }));
        const MYJson::Value sent = service.frames(FrameCommand::CAMERA_EDIT).back()["body"];
        EXPECT_EQ(sent["name"].asString(), name);
        EXPECT_EQ(stringToJson(sent["parameters"].asString())["is_live"], isOn ? 1 : 0);
        ASSERT_TRUE(turnUntil([&] { return getListed().isOn() == isOn; }));
    };
    // Somebody else has changed it: the service says so, and once only the camera.
    MYJson::Value camera = stringToJson(getListed().json);
    camera["name"] = "Porch";
    push("camera edit", jsonToString(camera));
    expectSwitched("Porch");
    camera = stringToJson(getListed().json);
    camera["name"] = "Gate";
    receive(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST, jsonToString(camera));
    expectSwitched("Gate");
}

TEST_F(VideoPlayViewTest, DoesNotSwitchOffWhatSomebodyElseHasSwitchedOn) {
    open("Living Room");
    ASSERT_TRUE(isShown("The camera is off, do you want to turn on now?"));
    receive(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST, R"({"id":58,"parameters":"{\"is_live\":1}"})");
    tapText("OK");
    host().refresh(30);
    ASSERT_TRUE(waitFor(START));
    EXPECT_TRUE(service.frames(FrameCommand::CAMERA_EDIT).empty());
}

TEST_F(VideoPlayViewTest, FollowsASwitchInTheSettingsOfThePhoneItself) {
    open("Front Door");
    ASSERT_TRUE(connects());
    const CameraRecord camera = account->getCameraById(FRONT_DOOR);
    const auto save = [&](bool isOn) {
        CameraParameters parameters = camera.parameters;
        parameters.isLive = isOn;
        receive(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST,
                jsonToString(createEditRequest(camera, camera.name, parameters)));
        host().refresh();
    };
    save(false);
    EXPECT_TRUE(isShown("Standby"));
    save(true);
    EXPECT_TRUE(isShown("Connecting..."));
}

TEST_F(VideoPlayViewTest, FollowsASwitchThatItMissedWhileTheConnectionWasAway) {
    open("Front Door");
    ASSERT_TRUE(connects());
    MYJson::Value camera = stringToJson(account->getCameraById(FRONT_DOOR).json);
    MYJson::Value parameters = stringToJson(camera["parameters"].asString());
    for (const bool isOn : {false, true}) {
        parameters["is_live"] = isOn ? 1 : 0;
        camera["parameters"] = jsonToString(parameters);
        service.follow(answerTo(FrameCommand::USER_RELOGIN,
                                R"("change":{"modeInfo":{"cameraList":[)" + jsonToString(camera) + "]}}"));
        service.follow(R"({"do":"drop","server":"application"})");
        EXPECT_TRUE(turnUntil([&] { return isShown("Standby") != isOn; })) << isOn;
    }
    EXPECT_TRUE(connects());
}

TEST_F(VideoPlayViewTest, GoesOnAfterASignInThatTellsNothingOfTheCamera) {
    open("Living Room"); // which is off in the account's list
    receive(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST, R"({"id":58,"parameters":"{\"is_live\":1}"})");
    ASSERT_TRUE(waitFor(START));
    ASSERT_TRUE(connects());
    service.follow(answerTo(FrameCommand::USER_RELOGIN, R"("change":{"modeInfo":null})"));
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
    host().refresh(30);
    EXPECT_FALSE(isShown("Standby"));
}

TEST_F(VideoPlayViewTest, NothingThatFailedHappensOnceTheConnectionIsBack) {
    open("Front Door");
    ASSERT_TRUE(connects());
    showFullScreen();
    service.follow(R"({"do":"behave","server":"application","manner":"refusing"})");
    service.follow(R"({"do":"drop","server":"application"})");
    LinuxNetMgr* network = LinuxNetMgr::getInstance();
    ASSERT_TRUE(turnUntil([&] { return !network->isLoggedIn(); }));

    press({300, 500});
    dragBy({0, -60});
    lift();
    host().refresh(15);
    const auto editAnother = [] { queueForCamera(10, FrameCommand::CAMERA_EDIT, "{}"); };
    editAnother(); // as other parts of the program do
    tap(CAMERA_SWITCH);
    ASSERT_TRUE(waitForText("Cannot connect to server. Please try again Later!"));
    service.follow(R"({"do":"behave","server":"application","manner":"usual"})");
    ASSERT_TRUE(turnUntil([&] { return network->isLoggedIn(); }));
    editAnother();
    ASSERT_TRUE(service.waitForFrame(FrameCommand::CAMERA_EDIT, 2, [this] { host().refresh(); }));
    EXPECT_THAT(told(FrameCommand::CAMERA_EDIT), testing::ElementsAre("{}", "{}"));
    EXPECT_TRUE(told(FrameCommand::CAMERA_MOVE).empty());
}

TEST_F(VideoPlayViewTest, ALateRefusalIsNotTakenForTheNextCameras) {
    constexpr char REFUSAL[] = R"({"status":0,"command":1,"code":144})";
    tell(DRIVEWAY, "manner", "busy"); // it doesn't answer
    open("Driveway");
    ASSERT_TRUE(waitFor(START));
    const int number = service.frames(FrameCommand::RELAY_CONTROL).front()["sequence"].asInt();
    goHome();
    tapText("Front Door");
    ASSERT_TRUE(connects());
    answer(FrameCommand::RELAY_CONTROL, REFUSAL, 0, number);
    host().refresh(2);
    EXPECT_FALSE(isShown(ABSENT));
    answer(FrameCommand::RELAY_CONTROL, REFUSAL, 9); // which counts what it sends
    host().refresh(2);
    EXPECT_TRUE(isShown(ABSENT));
}

TEST_F(VideoPlayViewTest, ARefusalCountsWhenThePageHasAskedAgainMeanwhile) {
    tell(DRIVEWAY, "manner", "busy"); // it doesn't answer
    open("Driveway");
    ASSERT_TRUE(waitFor(START));
    host().clock().advance(10s); // until the next try
    ASSERT_TRUE(turnUntil([&] { return count(START) == 2; }));
    const int number = service.frames(FrameCommand::RELAY_CONTROL).front()["sequence"].asInt();
    answer(FrameCommand::RELAY_CONTROL, R"({"status":0,"command":1,"code":144})", 0, number);
    host().refresh(2);
    EXPECT_TRUE(isShown(ABSENT));
}

TEST_F(VideoPlayViewTest, ALateRefusalToTalkLeavesTheNextCameraItsButton) {
    constexpr char REFUSAL[] = R"({"status":0})";
    SoundServer sound(WritablePath, SoundServer::Microphone::PRESENT);
    open("Driveway");
    showFullScreen();
    tap(TALK_BUTTON);
    ASSERT_TRUE(speak(sound));
    const int number = service.frames(FrameCommand::PLAYER_SOUND).back()["sequence"].asInt();
    ::goHome();
    ASSERT_TRUE(waitForText("Front Door"));
    tapText("Front Door");
    showFullScreen();
    answer(FrameCommand::PLAYER_SOUND, REFUSAL, 0, number);
    answer(FrameCommand::PLAYER_SOUND, REFUSAL, 11);
    tap(TALK_BUTTON);
    ASSERT_TRUE(speak(sound));
    answer(FrameCommand::PLAYER_SOUND, REFUSAL, 0, number);
    EXPECT_TRUE(speak(sound));

    answer(FrameCommand::PLAYER_SOUND, REFUSAL, 9);
    const std::ptrdiff_t before = count(STOP);
    ::goHome();
    ASSERT_TRUE(turnUntil([&] { return count(STOP) > before; }));
    EXPECT_NE(told(FrameCommand::PLAYER_SOUND).back(), "\2"); // which ends a talk that goes on
}

TEST_F(VideoPlayViewTest, WhoWasRefusedToTalkMayTryAgainAfterAVisitToTheRecordings) {
    SoundServer sound(WritablePath, SoundServer::Microphone::PRESENT);
    open("Front Door");
    showFullScreen();
    tap(TALK_BUTTON);
    ASSERT_TRUE(speak(sound));
    answer(FrameCommand::PLAYER_SOUND, R"({"status":0})", 9);
    tap(PREVIOUS_BUTTON);
    host().refresh(2);
    tap(LIVE_BUTTON);
    host().refresh(2);
    tap(TALK_BUTTON);
    EXPECT_TRUE(speak(sound));
}

TEST_F(VideoPlayViewTest, TalkingGoesOnAfterAShortLossOfTheConnection) {
    SoundServer sound(WritablePath, SoundServer::Microphone::PRESENT);
    open("Front Door");
    showFullScreen();
    tap(TALK_BUTTON);
    ASSERT_TRUE(speak(sound));
    // The renewed sign-in takes a moment.
    service.follow(answerTo(FrameCommand::USER_RELOGIN, R"("delay":1)"));
    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    EXPECT_TRUE(speak(sound, 20));
    EXPECT_TRUE(LinuxNetMgr::getInstance()->isLoggedIn());
    const auto isRefused = [](const Json::Value& entry) { return entry["event"] == "refused"; };
    EXPECT_TRUE(service.entries(isRefused).empty());
}

TEST_F(VideoPlayViewTest, CarriesTheUsersVoiceUntilTalkingEnds) {
    constexpr int PITCH = 400;
    SoundServer sound(WritablePath, SoundServer::Microphone::PRESENT);
    open("Front Door");
    const auto fullScreen = [this] {
        tap(FULL_SCREEN_BUTTON);
        host().refresh(2);
    };
    const std::function<void()> ends[] = {
        [this] { tap(TALK_BUTTON); },
        [this] { pressBack(); }, // to the upright page, which has no button for it
        [] { ::goHome(); },
        [] { receive(FrameCommand::CAMERA_CHANGED, FRAME_REQUEST, R"({"id":57,"parameters":"{\"is_live\":0}"})"); },
    };
    for (const auto& end : ends) {
        openLiveView(account->getCameraById(FRONT_DOOR));
        fullScreen();
        const std::size_t before = told(FrameCommand::PLAYER_SOUND).size();
        tap(TALK_BUTTON);
        ASSERT_TRUE(turnUntil([&] {
            sound.speak(PITCH);
            return told(FrameCommand::PLAYER_SOUND).size() > before + 8;
        }));
        end();
        host().refresh(2);
        ASSERT_TRUE(turnUntil([&] { return told(FrameCommand::PLAYER_SOUND).back() == "\2"; }));
        EXPECT_NEAR(heard().back(), 0, 100) << "the last words are missing";
        const std::size_t after = told(FrameCommand::PLAYER_SOUND).size();
        sound.speak(PITCH);
        host().refresh(30);
        EXPECT_EQ(told(FrameCommand::PLAYER_SOUND).size(), after);
    }
    EXPECT_NEAR(heardPitch(), PITCH, 20);
}

TEST_F(VideoPlayViewTest, SaysWhyNobodyHearsTheUser) {
    const SoundServer sound(WritablePath);
    open("Front Door");
    tap(FULL_SCREEN_BUTTON);
    host().refresh(2);
    tap(TALK_BUTTON);
    EXPECT_TRUE(waitForText("No microphone was found."));
    pressBack();
    CameraRecord deaf = account->getCameraById(FRONT_DOOR);
    deaf.parameters = CameraParameters(R"({"is_live":1,"has_audio":0})");
    openLiveView(deaf);
    tap(FULL_SCREEN_BUTTON);
    host().refresh(2);
    tap(TALK_BUTTON);
    EXPECT_TRUE(isShown("Please turn on this camera's audio before 2-way voice!"));
}

TEST_F(VideoPlayViewTest, ShowsAndHearsWhoIsAtTheDoor) {
    SoundServer sound(WritablePath, SoundServer::Microphone::PRESENT);
    signIn();
    LastCameraId = FRONT_DOOR;
    openLastCamera();
    ASSERT_TRUE(connects()) << testing::PrintToString(texts());
    std::vector<std::int16_t> heard;
    EXPECT_TRUE(turnUntil([&] {
        std::ranges::copy(sound.hear(), std::back_inserter(heard));
        return pitchOf(heard, SoundServer::SAMPLE_RATE) > 0;
    }));
    tap(CALL_TALK_BUTTON);
    EXPECT_TRUE(turnUntil([&] {
        sound.speak(400);
        return heardPitch() > 0;
    }));
    tap({320, 100}); // hangs up
    host().refresh();
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
    EXPECT_TRUE(turnUntil([&] { return told(FrameCommand::PLAYER_SOUND).back() == "\2"; }));
}

TEST_F(VideoPlayViewTest, MovesACameraBySwipes) {
    open("Front Door");
    ASSERT_TRUE(connects());
    const auto swipe = [this](const Vec2& start) {
        press(start);
        dragBy({0, -60});
        lift();
        host().refresh(15);
    };
    swipe({300, 850});
    tap(FULL_SCREEN_BUTTON);
    host().refresh(2);
    swipe({300, 500}); // to the right on the page
    ASSERT_TRUE(turnUntil([&] { return !told(FrameCommand::CAMERA_MOVE).empty(); }));
    EXPECT_THAT(told(FrameCommand::CAMERA_MOVE), testing::ElementsAre("{\"cameraId\":57,\"direction\":4}\n"));
}

TEST_F(ClipTest, SavesWhatPlaysAsAClip) {
    placeNearby(GARDEN);
    signIn();
    for (const char* camera : {"Front Door", "Garden"}) {
        tapText(camera);
        ASSERT_TRUE(connects());
        record(RECORD_BUTTON);
        pressBack(); // only asks
        host().refresh();
        EXPECT_TRUE(isShown("Do you want to stop the video recording now?"));
        tapText("Cancel");
        tap(RECORD_BUTTON);
        host().refresh();
        EXPECT_TRUE(isShown(SAVED));
        tapText("OK");
        std::filesystem::rename(*std::filesystem::directory_iterator(videos()), WritablePath + "temp.mp4");
        const std::string play =
            "gst-launch-1.0 -q filesrc location=" + WritablePath +
            "temp.mp4 ! qtdemux name=file "
            "file.video_0 ! queue ! decodebin ! fakesink file.audio_0 ! queue ! decodebin ! fakesink";
        EXPECT_EQ(std::system(play.c_str()), 0) << camera;
        goHome();
    }
}

TEST_F(ClipTest, TurnsTheFilmsOfACameraThatHangsUpsideDown) {
    signIn();
    CameraRecord camera = account->getCameraById(FRONT_DOOR);
    camera.parameters.isFlipped = true;
    openLiveView(camera);
    ASSERT_TRUE(connects());
    record(RECORD_BUTTON);
    tap(RECORD_BUTTON);
    host().refresh();
    std::filesystem::rename(*std::filesystem::directory_iterator(videos()), WritablePath + "temp.mp4");
    const std::string readTags = "gst-launch-1.0 -t filesrc location=" + WritablePath + "temp.mp4 ! qtdemux ! fakesink";
    EXPECT_EQ(std::system((readTags + " | grep -q rotate-180").c_str()), 0);
}

TEST_F(ClipTest, IsOnlyCalledSavedWhenTheAlbumHasIt) {
    std::string disk = "/dev/shm/album-XXXXXX";
    ASSERT_TRUE(::mkdtemp(disk.data()));
    const auto isInAlbum = [&] { return !std::filesystem::is_empty(disk); };
    open("Front Door");
    ASSERT_TRUE(connects());
    for (const bool isFullScreen : {false, true}) {
        const Vec2 button = isFullScreen ? RECORD_BUTTON_ON_SIDE : RECORD_BUTTON;
        if (isFullScreen)
            tap(FULL_SCREEN_BUTTON);
        host().refresh(2);
        std::filesystem::create_directory_symlink("/dev/shm/album-on-a-lost-disk", videos());
        record(button);
        tap(button);
        host().refresh();
        EXPECT_TRUE(isShown("No recording"));
        EXPECT_FALSE(isShown(SAVED));
        tapText("OK");
        std::filesystem::remove(videos());

        std::filesystem::create_directory_symlink(disk, videos());
        record(button);
        tap(button);
        host().refresh();
        EXPECT_FALSE(isShown(SAVED)); // the copy has only begun
        EXPECT_TRUE(turnUntil([] {
            g_main_context_iteration(nullptr, false);
            return isShown(SAVED);
        }));
        EXPECT_TRUE(isInAlbum());
        tapText("OK");
        std::filesystem::remove(videos());
    }
    EXPECT_EQ(listDirectoryFiles(WritablePath + "album", 0, 0).entries.size(), 2U); // for the next start
    std::filesystem::remove_all(disk);
}

TEST_F(ClipTest, TheTimeLineAsksBeforeItEndsAClip) {
    ui::followWheel();
    const std::string question = "Do you want to stop the video recording now?";
    const std::function<void()> turnWheel = [] {
        for (int notch = 0; notch < 3; ++notch) {
            EventScroll event(EventScroll::Kind::WHEEL, {200, 300}, {0, 1});
            Director::getInstance()->getEventDispatcher()->dispatchEvent(&event);
        }
    };
    const std::function<void()> drag = [this] {
        press({200, 300});
        dragBy({0, 30}, 5);
        lift();
    };
    open("Front Door");
    ASSERT_TRUE(connects());
    tap(RECORD_BUTTON);
    host().refresh();
    tapText("OK");
    for (const auto& move : {turnWheel, drag, turnWheel}) {
        move();
        host().refresh(2);
        ASSERT_EQ(std::ranges::count(texts(), question), 1);
        tapText("Cancel");
    }

    drag();
    host().refresh();
    tapText("OK");
    tapText("OK"); // to what became of the clip
    EXPECT_EQ(count(STOP), 0);
    drag();
    EXPECT_FALSE(isShown(question));
    EXPECT_TRUE(waitFor(STOP));
}

TEST_F(ClipTest, TheBarsLeaveAPictureThatIsEnlargedUnlessTheyAreNeeded) {
    static constexpr Vec2 MIDDLE(320, 569);
    const auto hasBars = [this] { // with the time on them
        return std::ranges::any_of(texts(), [this](const std::string& text) {
            return text.size() == 17 && text[8] == ' ' && bringToView(text).x < 640;
        });
    };
    const auto turnWheel = [this] { surface().scrolled(EventScroll::Kind::WHEEL, MIDDLE, {0, -1}); };
    const std::function<void()> gestures[] = {
        turnWheel,
        [this] {
            surface().touchBegan(1, {320, 500});
            surface().touchBegan(2, {320, 600});
            surface().touchMoved(2, {320, 650});
            surface().touchEnded(1, {320, 500});
            surface().touchEnded(2, {320, 650});
        },
        [this] {
            tap(MIDDLE);
            host().refresh(5);
            tap(MIDDLE);
        },
    };
    open("Front Door");
    ASSERT_TRUE(connects());
    showFullScreen();
    for (const auto& enlarge : gestures) {
        SCOPED_TRACE(&enlarge - gestures);
        enlarge();
        host().refresh(60);
        EXPECT_FALSE(hasBars());
        tap(MIDDLE);
        host().refresh(60);
        EXPECT_TRUE(hasBars());
    }
    record(RECORD_BUTTON_ON_SIDE);
    turnWheel();
    host().refresh(60);
    EXPECT_TRUE(hasBars());
}

TEST_F(VideoPlayViewTest, LeavesTheFullScreenBeforeThePage) {
    open("Front Door");
    for (int i = 0; i < 2; ++i) {
        tap(FULL_SCREEN_BUTTON);
        host().refresh(2);
        EXPECT_TRUE(surface().isSideways());
        if (i == 0)
            pressBack();
        else
            tap({600, 1138 - 54}); // the back button of the bar, which stands on its side here
        host().refresh(2);
        EXPECT_FALSE(surface().isSideways());
        EXPECT_EQ(GlobalMethod::getMainPage(), PageId::LIVE_VIEW);
    }
    for (const bool isSideways : {true, false, true}) {
        surface().keyReleased(desktop_keys::FULL_SCREEN);
        host().refresh(2);
        EXPECT_EQ(surface().isSideways(), isSideways);
    }
    ::goHome(); // as after an alarm
    EXPECT_FALSE(surface().isSideways());
}

TEST_F(VideoPlayViewTest, TurnsTheBellsBarAndAlertsWithTheFullScreen) {
    class Silence : public AudioOutput {
        void start(const Format&, const Source&) override {}
        void stop() override {}
    };
    // In the scene, where the top of the full screen is at the right.
    const auto expectTop = [](const char* name, const Vec2& top) {
        const Node* node = Director::getInstance()->getRunningScene()->getChildByName(name);
        ASSERT_TRUE(node) << name;
        const Size& size = node->getContentSize();
        const Vec2 middle = node->convertToWorldSpace({size.width / 2, size.height / 2});
        const Vec2 up = node->convertToWorldSpace({size.width / 2, size.height / 2 + 1}) - middle;
        EXPECT_NEAR(up.x, top.x, 0.01) << name;
        EXPECT_NEAR(up.y, top.y, 0.01) << name;
        // A box lies in the middle, the bar 40 below the top.
        const float room = top.x != 0 ? 320 : 569;
        const float rise = name == std::string(CallBar::NAME) ? room - 40 - size.height / 2 : 0;
        EXPECT_NEAR(middle.x, 320 + top.x * rise, 1) << name;
        EXPECT_NEAR(middle.y, 569 + top.y * rise, 1) << name;
    };
    const auto pressFullScreenKey = [this] { surface().keyReleased(desktop_keys::FULL_SCREEN); };
    open("Front Door");
    pressFullScreenKey();
    CallScreenLinux bell(std::make_unique<Silence>());
    bell.showIncomingCall("Door Bell", "Front Door", FRONT_DOOR);
    showRemoteNotification(R"({"aps": {"alert": "Motion"}})");
    host().refresh(30);
    expectTop(CallBar::NAME, {1, 0});
    expectTop(PopListView::NAME, {1, 0});

    pressFullScreenKey();
    expectTop(CallBar::NAME, {0, 1});
    expectTop(PopListView::NAME, {0, 1});

    hold(1, 0); // a phone, the other way round
    host().refresh(70);
    expectTop(CallBar::NAME, {-1, 0});
    ::goHome();
    expectTop(CallBar::NAME, {0, 1});
}

TEST_F(VideoPlayViewTest, FollowsTheWayThePhoneIsHeld) {
    open("Front Door");
    const auto isFullScreen = [] { return !isShown("Front Door"); }; // which stands in the upright panel only
    hold(-1, 0);
    host().refresh(30);
    hold(0, -1);
    host().refresh(120);
    EXPECT_FALSE(isFullScreen());
    hold(-1, 0);
    host().refresh(70);
    EXPECT_TRUE(isFullScreen());
    EXPECT_FALSE(surface().isSideways());
    hold(0, -1);
    host().refresh(70);
    EXPECT_FALSE(isFullScreen());
}

TEST_F(VideoPlayViewTest, CanBeVisitedAHundredTimes) {
    placeNearby(GARDEN);
    signIn();
    for (int i = 0; i < 100; ++i) {
        openLiveView(account->getCameraById(i % 4 == 0 ? GARDEN : FRONT_DOOR));
        // Some leave at once, some while it connects, some when it plays.
        host().refresh(i % 7 * 3);
        if (i % 25 == 0)
            EXPECT_TRUE(connects());
        ::goHome();
    }
}

} // namespace
