#include "app/player/VideoPlayView.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/media/player/PlayerOptions.h"
#include "engine/core/EventAcceleration.h"
#include "engine/platform/AccelerometerDispatcher.h"
#include "engine/platform/FileUtils.h"
#include "tests/support/HomeTest.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/SoundServer.h"

#include <set>

using namespace engine;
using namespace std::chrono_literals;

namespace {

constexpr char ABSENT[] = "Camera Connect Timeout";
constexpr Vec2 FULL_SCREEN_BUTTON(586, 35);
constexpr Vec2 SOUND_BUTTON(54, 35);

/// Somebody watches the household's cameras.
class VideoPlayViewTest : public HomeTest {
protected:
    enum Camera { FRONT_DOOR = 57, LIVING_ROOM = 58, GARDEN = 63 };
    enum RelayCommand { START = 1, KEEP = 2, STOP = 3 };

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
    bool plays(std::chrono::seconds limit = 40s) {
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
    static bool isWaiting() { return find(*screen(), LoadingLayer::NAME) != nullptr; }

    std::size_t digestOfPicture() {
        const std::vector<Color4B> screen = surface().readPicture();
        std::size_t digest = 0;
        for (int y = 150; y < 460; y += 8) // below the time
            for (int x = 5; x < 640; x += 8)
                digest = digest * 31 + screen[y * 640 + x].r;
        return digest;
    }

    /// Of a tone that sounds for a tenth of a second at least; 0 without one.
    static int pitchOf(const std::vector<std::int16_t>& heard) {
        constexpr int LENGTH = SoundServer::SAMPLE_RATE / 10;
        const auto isLoud = [](std::int16_t sample) { return std::abs(sample) > 2000; };
        const auto start = std::ranges::find_if(heard, isLoud);
        if (heard.end() - start < LENGTH)
            return 0;
        int rises = 0;
        for (auto sample = start + 1; sample != start + LENGTH; ++sample)
            rises += sample[-1] < 0 && *sample >= 0 ? 1 : 0;
        return rises * 10;
    }

    std::size_t count(RelayCommand command) const {
        const auto isCommand = [command](const Json::Value& entry) {
            return entry["event"] == "frame" && entry["command"] == 83 && entry["body"]["command"] == command;
        };
        return service.entries(isCommand).size();
    }
    bool waitFor(RelayCommand command) {
        return turnUntil([&] { return count(command) > 0; });
    }

    void pressBack() {
        surface().keyReleased(EventKeyboard::KeyCode::BACK);
        host().refresh();
    }
    void goHome() {
        pressBack();
        ASSERT_TRUE(turnUntil([] { return GlobalMethod::getMainTitle() == "Home" && isShown("Front Door"); }));
    }
    static void hold(double x, double y) {
        Acceleration sample;
        sample.x = x;
        sample.y = y;
        AccelerometerDispatcher::getInstance().accelerometer(sample);
    }
};

/// Without the rasteriser, whose work takes long here: what remains of a frame's time is the program's own.
struct NoRasteriser {
    NoRasteriser() { ::setenv("GALLIUM_NOOP", "1", 1); }
};
class UndrawnVideoTest : private NoRasteriser, public VideoPlayViewTest {};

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

TEST_F(VideoPlayViewTest, PlaysACameraInTheLocalNetworkWithoutTheService) {
    placeNearby(FRONT_DOOR);
    noticeFrontDoor();
    open("Front Door");
    ASSERT_TRUE(plays());
    EXPECT_EQ(count(START), 0U);
}

TEST_F(VideoPlayViewTest, GoesThroughTheServiceWhenTheLocalNetworkFails) {
    placeNearby(FRONT_DOOR);
    signIn();
    for (const char* manner : {"refusing", "silent", "breaking off"}) {
        tell(FRONT_DOOR, "manner", manner);
        noticeFrontDoor();
        const std::size_t before = count(START);
        tapText("Front Door");
        EXPECT_TRUE(turnUntil([&] { return count(START) > before; })) << manner;
        EXPECT_TRUE(plays()) << manner;
        goHome();
    }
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
            const std::size_t before = count(START);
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
        ASSERT_TRUE(plays());
        speaker.hear();
        host().refresh(30);
        for (const std::int16_t sample : speaker.hear())
            ASSERT_EQ(sample, 0) << camera;
        tap(SOUND_BUTTON);
        std::vector<std::int16_t> heard;
        turnUntil([&] {
            std::ranges::copy(speaker.hear(), std::back_inserter(heard));
            return pitchOf(heard) > 0;
        });
        // At first the sound may still run up to the pictures.
        EXPECT_NEAR(pitchOf(heard), pitch, pitch / 9) << camera;
        goHome();
    }
}

TEST_F(VideoPlayViewTest, SaysThatAnIpCameraIsAwayAndGoesOnWhenItIsBack) {
    UsualPlayerOptions.longestSilence = 2s;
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

TEST_F(UndrawnVideoTest, GoesOnWhileNobodyAnswers) {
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
            const auto start = std::chrono::steady_clock::now();
            host().refresh();
            longest = std::max(longest, std::chrono::steady_clock::now() - start);
        }
    }
    EXPECT_LT(longest, 800ms);
}

TEST_F(VideoPlayViewTest, AsksAgainUnlessTheCameraIsAbsent) {
    service.follow(R"({"do":"answer","command":83,"times":2,"refuse":{"command":1,"code":7}})");
    open("Front Door");
    EXPECT_TRUE(plays());
    EXPECT_EQ(count(START), 3U);

    goHome();
    tell(FRONT_DOOR, "manner", "absent");
    tapText("Front Door");
    ASSERT_TRUE(waitForText(ABSENT));
    EXPECT_FALSE(isWaiting());
    tell(FRONT_DOOR, "manner", "usual");
    service.follow(R"({"do":"push","command":83,"body":{"cameraId":57,"signal":1}})");
    EXPECT_TRUE(plays());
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
    tapText("Cancel");
    EXPECT_TRUE(isShown(ABSENT));
    goHome();
    tapText("Living Room");
    tapText("OK");
    ASSERT_TRUE(plays());

    tap(FULL_SCREEN_BUTTON);
    host().refresh();
    tap({600, 1138 - 163}); // the switch
    EXPECT_TRUE(waitForText("Standby"));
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
        EXPECT_EQ(GlobalMethod::getMainTitle(), "Video");
    }
    tap(FULL_SCREEN_BUTTON);
    host().refresh(2);
    ::goHome(); // as after an alarm
    EXPECT_FALSE(surface().isSideways());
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

TEST_F(UndrawnVideoTest, CanBeVisitedAHundredTimes) {
    placeNearby(GARDEN);
    signIn();
    for (int i = 0; i < 100; ++i) {
        openLiveView(account->getCameraById(i % 4 == 0 ? GARDEN : FRONT_DOOR));
        // Some leave at once, some while it connects, some when it plays.
        host().refresh(i % 7 * 3);
        if (i % 25 == 0)
            EXPECT_TRUE(turnUntil([] { return !isShown("Connecting..."); }, 40s));
        ::goHome();
    }
}

} // namespace
