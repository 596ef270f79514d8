#include "app/media/capture/CameraPicture.h"
#include "app/media/capture/detection/AudioDetecter.h"
#include "app/media/capture/detection/DetectReport.h"
#include "app/media/capture/detection/VideoDetecter.h"
#include "app/net/account/ServerRequests.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TestClient.h"

#include <gmock/gmock.h>

#include <cstring>

using namespace std::chrono_literals;
using namespace testing;

namespace {

class DetectionTest : public Test {
protected:
    static constexpr int PEOPLE_ONLY = 4;

    DetectionTest() {
        EXPECT_TRUE(client.signIn("nora@lindqvist.example", "lighthouse7"));
        report.setListener([this](DetectReport::Event event) { events.push_back(event); });
        set("is_live", 1);
    }
    ~DetectionTest() override { report.setListener(nullptr); }

    void set(const char* parameter, int value) {
        m_parameters[parameter] = value;
        MYJson::Value camera;
        camera["id"] = 57;
        camera["parameters"] = jsonToString(m_parameters);
        AccountData::getInstance()->getCameraData()->updateFromJson(jsonToString(camera));
    }

    /// Of the events so far; the service has to have got the same.
    std::vector<int> takeEvents() {
        client.turnFor(10ms);
        EXPECT_TRUE(events.empty() ||
                    service.waitForFrame(FrameCommand::EVENT_PRODUCE, events.size(), [this] { client.turn(); }));
        std::vector<int> sent;
        for (const auto& frame : service.frames(FrameCommand::EVENT_PRODUCE))
            sent.push_back(frame["body"]["type"].asInt());
        EXPECT_EQ(sent, events);
        return sent;
    }

    TemporaryHome home;
    ServiceProcess service;
    TestClient client{home, service.address()};
    DetectReport& report = *DetectReport::getInstance();
    std::vector<int> events;

private:
    MYJson::Value m_parameters;
};

/// One pass of a grey room, in which a blue thing stands at that place, if it is above 0.
void look(VideoDetecter& detecter, int position) {
    const FramePointer picture(av_frame_alloc());
    picture->format = AV_PIX_FMT_NV12;
    picture->width = 1280;
    picture->height = 720;
    av_frame_get_buffer(picture.get(), 0);
    std::memset(picture->data[0], 180, static_cast<std::size_t>(picture->linesize[0]) * 720);
    std::memset(picture->data[1], 128, static_cast<std::size_t>(picture->linesize[1]) * 360);
    for (int y = 100; position > 0 && y < 200; ++y)
        for (int x = position; x < position + 100; ++x)
            picture->data[1][y * picture->linesize[1] + 2 * x] = 220;
    detecter.setFrame(*picture);
    detecter.detect();
}

std::string cascade(int depth, int trees, float threshold) {
    std::string data(8, 'x');
    const auto add = [&](const auto& value) { data.append(reinterpret_cast<const char*>(&value), sizeof value); };
    add(depth);
    add(trees);
    // Brighter above the centre than below?
    const std::int8_t node[] = {-64, 0, 64, 0};
    add(node);
    add(1.0F);
    add(-1.0F);
    add(threshold);
    return data;
}

} // namespace

TEST_F(DetectionTest, AnEventWithoutAConnectionArrivesLater) {
    LinuxNetMgr::getInstance()->requestReconnect();
    while (LinuxNetMgr::getInstance()->isLoggedIn())
        client.turn();
    report.setMotion(true);
    EXPECT_THAT(takeEvents(), ElementsAre(DetectReport::MOTION));
    report.clearVideo();
}

TEST_F(DetectionTest, AfterAnOutageOnlyOneRecentEventOfEachTypeArrives) {
    const auto notifyOfCamera = [](int camera) {
        notifyService(FrameCommand::EVENT_PRODUCE, R"({"type":1,"cameraId":)" + std::to_string(camera) + "}",
                      AccountData::getInstance()->getSessionNumber());
    };
    LinuxNetMgr::getInstance()->requestReconnect();
    while (LinuxNetMgr::getInstance()->isLoggedIn())
        client.turn();
    notifyOfCamera(57); // other notices stay, however old and alike
    notifyOfCamera(57);
    report.setSound(true);
    report.clearSound();
    client.skip(45s);
    for (int i = 0; i < 3; ++i) {
        report.setMotion(true);
        report.setMotion(false);
        report.setPeople(true);
        report.setPeople(false);
    }
    notifyOfCamera(58);
    client.skip(16s);

    std::vector<std::pair<int, int>> sent; // camera and type
    ASSERT_TRUE(client.turnUntil([&] {
        sent.clear();
        for (const auto& frame : service.frames(FrameCommand::EVENT_PRODUCE))
            sent.emplace_back(frame["body"]["cameraId"].asInt(), frame["body"]["type"].asInt());
        return !sent.empty() && sent.back().first == 58;
    }));
    EXPECT_THAT(sent, ElementsAre(Pair(57, 1), Pair(57, 1), Pair(0, DetectReport::MOTION),
                                  Pair(0, DetectReport::PEOPLE), Pair(58, 1)));
}

TEST_F(DetectionTest, MovementIsOneEvent) {
    MotionAlarm alarm;
    const MotionAlarm::Time start;
    alarm.turnOn();
    const struct {
        std::chrono::seconds time;
        bool isMoving;
        bool isShown;
        std::size_t events;
    } steps[] = {
        {0s, true, false, 0}, // as the camera begins
        {1s, false, false, 0}, {2s, true, true, 1},   {3s, false, true, 1}, {4s, true, true, 1},
        {6s, false, false, 1}, {22s, true, false, 1}, {32s, true, true, 2},
    };
    for (const auto& step : steps) {
        alarm.follow(step.isMoving, start + step.time);
        EXPECT_EQ(report.getMotion(), step.isShown) << step.time.count();
        EXPECT_EQ(takeEvents().size(), step.events) << step.time.count();
    }

    // Saving the settings ends the event, and the next is told.
    set("is_live", 0);
    alarm.turnOff();
    alarm.turnOn();
    EXPECT_FALSE(report.getMotion());
    set("is_live", 1);
    alarm.follow(false, start + 33s);
    alarm.follow(true, start + 34s);
    EXPECT_THAT(takeEvents(), ElementsAre(1, 1, 1));

    set("motion_detect", 0);
    report.setMotion(true);
    EXPECT_FALSE(report.getMotion());
}

TEST_F(DetectionTest, PeopleAreLookedForOnlyWhenSomethingMoves) {
    set("alarm_mode", PEOPLE_ONLY);
    MotionAlarm alarm;
    const MotionAlarm::Time start;
    alarm.turnOn();
    alarm.follow(false, start);
    EXPECT_FALSE(alarm.wantsPeople(start));
    alarm.follow(true, start);
    EXPECT_TRUE(alarm.wantsPeople(start));
    alarm.follow(false, start);
    EXPECT_FALSE(alarm.wantsPeople(start)) << "or a chair looks like one in the end";
    alarm.follow(true, start);
    EXPECT_FALSE(report.getMotion());
    alarm.foundPeople(start);
    EXPECT_FALSE(alarm.wantsPeople(start + 60s));
    EXPECT_TRUE(report.getMotion());
    alarm.follow(false, start + 3s);
    EXPECT_FALSE(report.getMotion());
    EXPECT_THAT(takeEvents(), ElementsAre(5));
}

TEST_F(DetectionTest, WhoStandsStillIsLookedForSomeSecondsLonger) {
    set("alarm_mode", PEOPLE_ONLY);
    VideoDetecter detecter;
    detecter.getAlarm().turnOn();
    for (int i = 0; i < 100; ++i)
        look(detecter, 0);
    int passes = 0;
    do
        look(detecter, 300);
    while (detecter.getAlarm().wantsPeople(std::chrono::steady_clock::now()) && ++passes < 100);
    constexpr int A_SECOND = 5;
    EXPECT_GT(passes, 3 * A_SECOND);
    EXPECT_LT(passes, 15 * A_SECOND);
}

TEST_F(DetectionTest, NoiseIsMeasuredAgainstTheUsualLevel) {
    std::chrono::steady_clock::time_point now;
    AudioDetecter detecter([&] { return now; });
    detecter.setSensitivity(10);
    for (int i = 0; i <= 20; ++i)
        detecter.process(-60);
    detecter.process(-51);
    EXPECT_FALSE(report.getSound());
    detecter.process(-50);
    EXPECT_TRUE(report.getSound());
    now += 4s;
    detecter.process(-60);
    EXPECT_TRUE(report.getSound());
    now += 1s;
    detecter.process(-60);
    EXPECT_FALSE(report.getSound());
    now += 1s;
    detecter.process(-20);
    EXPECT_FALSE(report.getSound()) << "so soon after the last one";
    now += 4s;
    detecter.process(-20);
    EXPECT_THAT(takeEvents(), ElementsAre(2, 2));
    detecter.turnOff();
    EXPECT_FALSE(report.getSound());

    // Settings are saved in a room that has become louder.
    now += 20s;
    detecter.turnOn();
    for (int i = 0; i < 40; ++i)
        detecter.process(-20);
    EXPECT_FALSE(report.getSound());
    detecter.process(-10);
    EXPECT_TRUE(report.getSound());
}

TEST_F(DetectionTest, PicturesShowWhatMoves) {
    VideoDetecter detecter;
    for (int i = 0; i < 5; ++i) {
        detecter.getAlarm().turnOn();
        look(detecter, 0);
        EXPECT_FALSE(report.getMotion());
    }
    look(detecter, 0); // still, which arms it
    look(detecter, 300);
    EXPECT_TRUE(report.getMotion());

    const auto snapshot = CameraSnapshot::getInstance()->get();
    EXPECT_EQ(snapshot->width, 480);
    EXPECT_EQ(snapshot->height, 270);
    const auto pixel = [&](int x, int y) { return &snapshot->pixels[static_cast<std::size_t>(y * 480 + x) * 4]; };
    EXPECT_NEAR(pixel(10, 10)[0], 191, 3);
    EXPECT_EQ(pixel(10, 10)[0], pixel(10, 10)[2]);
    EXPECT_GT(pixel(260, 110)[2], 250) << "the blue thing";
}

TEST(FaceCascade, FindsWhatItsTreesDescribe) {
    // Bright above row 100, dark below
    std::vector<std::uint8_t> pixels(200 * 300, 20);
    std::fill_n(pixels.begin(), 100 * 300, std::uint8_t(200));
    const GreyPicture picture{pixels.data(), 200, 290, 300};
    const FaceCascade faces(cascade(1, 1, 0));
    const auto found = faces.findObjects(picture, 64, 1000);
    ASSERT_FALSE(found.empty());
    for (const FaceCascade::Window& window : found) {
        EXPECT_LT(std::abs(window.row - 100), window.size / 4 + 1);
        EXPECT_EQ(window.score, 1);
    }
    EXPECT_EQ(faces.findObjects(picture, 64, 3).size(), 3U);
    EXPECT_TRUE(faces.findObjects(picture, 201, 3).empty());

    EXPECT_TRUE(FaceCascade(cascade(1, 1, 2)).findObjects(picture, 64, 1).empty()) << "rejects everything";
    for (const std::string& damaged : {std::string(), cascade(1, 2, 0), cascade(13, 1, 0), cascade(1, -1, 0),
                                       cascade(1, 1, 0) + "x", cascade(0, 1, 0)})
        EXPECT_TRUE(FaceCascade(damaged).findObjects(picture, 64, 1).empty());
}
