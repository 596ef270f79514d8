#include "app/addcamera/NewIpCamera.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/BaseSceneControl.h"
#include "app/ui/Pages.h"
#include "app/ui/PartFunc.h"

#include "engine/core/Scheduler.h"
#include "tests/support/HomeTest.h"
#include "tests/support/HttpServer.h"
#include "tests/support/LocalNetwork.h"
#include "tests/support/UPnPGateway.h"

#include <gmock/gmock.h>

#include <arpa/inet.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

using namespace engine;
using namespace std::chrono_literals;
using testing::Contains;
using testing::Not;

namespace {

constexpr char CAMERA_IP[] = "127.0.0.4";

/// With a local network of its own, where the service's stand-in plays the cameras.
class AddCameraViewTest : private LocalNetwork, public HomeTest {
protected:
    void open() {
        signIn();
        openAddIpCamera();
        ASSERT_TRUE(waitForText("Virtual Hub"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
    }
    /// To the list of addresses.
    void detect(const std::string& hub) {
        tapText(hub);
        tapText("OK");
        ASSERT_TRUE(waitForText("CAMERA MODEL"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        host().refresh(20); // the message box closes
    }
    void enter(const std::string& row, const std::string& text) {
        tapText(row);
        ASSERT_TRUE(turnUntil([this] { return surface().getEditedField() != nullptr; })) << row;
        surface().getEditedField()->select(0, static_cast<int>(surface().getEditedField()->getText().size()));
        surface().getEditedField()->type(text);
        surface().getEditedField()->pressReturn();
        host().refresh(30); // the edit page closes
    }
    void pick(const std::string& row, const std::string& entry) {
        tapText(row);
        ASSERT_TRUE(waitForText(entry));
        host().refresh(5);
        tapText(entry);
        ASSERT_TRUE(turnUntil([] { return !isBusy() && !isShown("Search"); }));
    }
    void signInToCamera() {
        ASSERT_TRUE(waitForText(CAMERA_IP));
        tapText(CAMERA_IP);
        tapText("Next");
        enter("Username", "admin");
        enter("Password", "wrong");
        tapText("Next");
        ASSERT_TRUE(waitForText("The password is invalid!"));
        tapText("OK");
        host().refresh(20);
        enter("Password", "saw & plane/12");
        tapText("Next");
        ASSERT_TRUE(waitForText("CAMERA INFO"));
    }
    /// From the list of addresses, for a camera that isn't in it.
    void fillInAddress() {
        tapText("Next");
        tapText("Next");
        ASSERT_TRUE(waitForText("CAMERA INFO"));
        enter("Local IP address", "192.168.1.20");
        enter("Video Port", "554");
        enter("Video address", "live");
        tapText("Next");
    }
    static void goBack() { GlobalMethod::getInstance()->getSceneControl()->getMainPart()->getScreen()->onBack(); }
    /// What the service was sent.
    Json::Value add(const std::string& name) {
        enter("Camera Name", name);
        tapText("Next");
        EXPECT_TRUE(turnUntil([this] { return !service.frames(FrameCommand::CAMERA_ADD).empty(); }));
        return service.frames(FrameCommand::CAMERA_ADD).front()["body"];
    }
};

TEST_F(AddCameraViewTest, ACameraTellsWhereItsPictureIs) {
    ASSERT_EQ(service.follow(R"({"do":"onvif camera","address":"127.0.0.4"})"), 0);
    ASSERT_NO_FATAL_FAILURE(open());
    ASSERT_NO_FATAL_FAILURE(detect("Hallway"));
    tapText("Discovery");
    ASSERT_NO_FATAL_FAILURE(signInToCamera());
    EXPECT_THAT(texts(), Contains("8556"));
    EXPECT_THAT(texts(), Contains("/live/main"));
    tapText("Next");
    const Json::Value request = add("Workshop");
    EXPECT_EQ(request["type"], 2);
    EXPECT_EQ(request["ip_address"], CAMERA_IP);
    EXPECT_EQ(request["rtsp_port"], 8556);
    EXPECT_EQ(request["password"], "saw & plane/12");
    const Json::Value parameters = stringToJson(request["parameters"].asString());
    EXPECT_EQ(parameters["video_protocol"], "rtsp");
    EXPECT_EQ(parameters["onvifOnvifUrl"], "/onvif/media_service");
    EXPECT_EQ(parameters["isNeedPassword"], true);
    EXPECT_EQ(parameters["snapshot_url"], "/snapshot.jpg?size=2&quality=high");
    EXPECT_FALSE(parameters.isMember("cameraPublicIP"));

    ASSERT_TRUE(waitForText("CAMERA REMOTE TEST"));
    service.follow(answerTo(FrameCommand::RECORDING_LIST, R"("body":{"status":1,"data":{"Items":[{"id":1}]}})"));
    LinuxNetMgr::getInstance()->setSocketTimeout(60); // the server has no part in the leap
    Director::getInstance()->getScheduler()->update(10);
    ASSERT_TRUE(waitForText("ALARM TRIGGER SETUP"));
    tapText("Next");
    ASSERT_TRUE(waitForText("ALARM TEST"));
    push("motion", R"({"id":57})");
    push("sound", R"({"id":1000})");
    host().refresh(2);
    ASSERT_TRUE(isShown("ALARM TEST"));
    const int id = account->getCameraList().back().id;
    push("motion", R"({"id":)" + std::to_string(id) + "}");
    ASSERT_TRUE(waitForText("Workshop"));
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::HOME);
}

TEST_F(AddCameraViewTest, AnAddressThatIsHeardLateMovesNoOther) {
    std::vector<int> devices;
    for (int i = 10; i < 24; ++i) { // more than fit on the page
        const std::string ip = "127.0.0." + std::to_string(i);
        const sockaddr_in address = {AF_INET, htons(80), {::inet_addr(ip.c_str())}, {}};
        devices.push_back(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
        ASSERT_EQ(::bind(devices.back(), reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
        ASSERT_EQ(::listen(devices.back(), 8), 0);
    }
    ASSERT_NO_FATAL_FAILURE(open());
    ASSERT_NO_FATAL_FAILURE(detect("Hallway"));
    tapText("Discovery");
    ASSERT_TRUE(waitForText("127.0.0.23"));
    const Vec2 place = bringToView("127.0.0.20");
    ASSERT_EQ(service.follow(R"({"do":"onvif camera","address":"127.0.0.4"})"), 0);
    ASSERT_TRUE(waitForText("127.0.0.4"));
    EXPECT_EQ(bringToView("127.0.0.20"), place);
    std::ranges::for_each(devices, ::close);
}

TEST_F(AddCameraViewTest, ARefusedPasswordOffersTheWayByHand) {
    ASSERT_EQ(service.follow(R"({"do":"onvif camera","address":"127.0.0.4"})"), 0);
    ASSERT_NO_FATAL_FAILURE(open());
    ASSERT_NO_FATAL_FAILURE(detect("Hallway"));
    tapText("Discovery");
    ASSERT_TRUE(waitForText(CAMERA_IP));
    tapText(CAMERA_IP);
    tapText("Next");
    enter("Username", "admin");
    enter("Password", "for the stream");
    for (const char* answer : {"OK", "Manual"}) {
        tapText("Next");
        ASSERT_TRUE(waitForText("The password is invalid!")) << answer;
        ASSERT_TRUE(isShown("Manual"));
        tapText(answer);
        host().refresh(20);
    }
    ASSERT_TRUE(waitForText("CAMERA INFO"));
    enter("Video Port", "554");
    enter("Video address", "live");
    tapText("Next");
    const Json::Value request = add("Workshop");
    EXPECT_EQ(request["ip_address"], CAMERA_IP);
    EXPECT_EQ(request["password"], "for the stream");
}

/// A sound, for a test that wants no more than a stream that opens.
std::string waveFile() {
    using namespace std::string_literals;
    return "RIFF\x0c\x04\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0\x40\x1f\0\0\x40\x1f\0\0\x01\0\x08\0data\xe8\x03\0\0"s +
           std::string(1000, '\x80');
}

TEST_F(AddCameraViewTest, TheServiceKnowsTheModel) {
    const HttpServer camera([](const std::string& request, const HttpServer::Write&) {
        const bool isSignedIn = request.find("GET /video?user=admin&pwd=a%26b%2F7 ") != std::string::npos;
        return isSignedIn ? "HTTP/1.0 200 OK\r\nContent-Length: 1044\r\n\r\n" + waveFile()
                          : "HTTP/1.0 401 Unauthorized\r\n\r\n";
    });
    const std::string port = camera.url("").substr(std::string("http://127.0.0.1:").size());
    const std::string source = R"("protocol":"http://","port":)" + port + R"(,"url":)";
    service.follow(answerTo(FrameCommand::SOURCE_STREAM_SEARCH, R"("change":{"data":[
        {"id":1,"protocol":"rtsp://","port":1,"url":"/live/main"},
        {"id":2,)" + source + R"("/wrong"},
        {"id":3,)" + source + R"("video?user=[USERNAME]&pwd=[PASSWORD]"}]})"));
    ASSERT_NO_FATAL_FAILURE(open());
    ASSERT_NO_FATAL_FAILURE(detect("Virtual Hub"));
    tapText("Model");
    ASSERT_TRUE(waitForText("Please select your camera's manufacturer."));
    tapText("OK");
    host().refresh(20);
    ASSERT_NO_FATAL_FAILURE(pick("Manufactuer", "Alder"));
    ASSERT_NO_FATAL_FAILURE(pick("Model", "A-7"));
    tapText("Discovery");
    ASSERT_TRUE(waitForText("Other"));
    tapText("Other");
    tapText("Next");
    tapText("Next"); // there is no address to try yet
    ASSERT_TRUE(waitForText("CAMERA INFO"));
    enter("Local IP address", "127.0.0.1");
    EXPECT_TRUE(service.frames(FrameCommand::SOURCE_STREAM_FOUND).empty());

    // What was typed stays on the way back and forth.
    enter("Video Port", "8554");
    enter("Video address", "live");
    enter("Username", "me");
    tapText("Next");
    ASSERT_TRUE(waitForText("NAME CAMERA"));
    goBack();
    EXPECT_THAT(texts(), Contains("me"));

    goBack();
    ASSERT_TRUE(isShown("SETTING INFO"));
    enter("Username", "admin");
    enter("Password", "a&b/7");
    tapText("Next");
    ASSERT_TRUE(waitForText("CAMERA INFO"));
    EXPECT_THAT(texts(), Contains("HTTP"));
    ASSERT_TRUE(service.waitForFrame(FrameCommand::SOURCE_STREAM_FOUND));
    EXPECT_EQ(service.frames(FrameCommand::SOURCE_STREAM_FOUND).front()["body"]["id"], 3);
}

TEST_F(AddCameraViewTest, TheRouterMayLeadToTheCamera) {
    UPnPGateway gateway;
    gateway.behave({.acceptsMappings = false});
    ASSERT_NO_FATAL_FAILURE(open());
    ASSERT_NO_FATAL_FAILURE(detect("Virtual Hub"));
    tapText("Discovery");
    ASSERT_TRUE(waitForText("Other"));
    ASSERT_NO_FATAL_FAILURE(fillInAddress());
    ASSERT_TRUE(waitForText("CAMERA PUBLIC IP"));
    EXPECT_THAT(texts(), Not(Contains("203.0.113.9")));

    gateway.behave({});
    goBack();
    tapText("Next");
    ASSERT_TRUE(waitForText("203.0.113.9"));
    EXPECT_THAT(texts(), Contains("10000"));
    tapText("Next");
    const Json::Value request = add("Porch");
    EXPECT_EQ(request["type"], 0);
    EXPECT_EQ(request["ip_address"], "203.0.113.9");
    EXPECT_EQ(request["rtsp_port"], 10000);
    EXPECT_TRUE(waitForText("CAMERA REMOTE TEST"));
}

TEST_F(AddCameraViewTest, ClosesAtOnceAtAnyMoment) {
    ASSERT_NO_FATAL_FAILURE(open());
    for (const int frames : {1, 40, 200}) {
        openAddIpCamera();
        for (int i = 0; i < frames; ++i) {
            std::this_thread::sleep_for(2ms);
            host().refresh();
        }
        const auto start = std::chrono::steady_clock::now();
        goHome();
        host().refresh(2);
        EXPECT_LT(std::chrono::steady_clock::now() - start, 500ms);
    }
}

/// Without those of the graphics driver's cache, which come when it likes.
std::ptrdiff_t countThreads() {
    const std::filesystem::directory_iterator threads("/proc/self/task");
    return std::count_if(begin(threads), end(threads), [](const auto& thread) {
        std::string name;
        std::getline(std::ifstream(thread.path() / "comm"), name);
        return name.find(":disk$") == std::string::npos;
    });
}

TEST_F(AddCameraViewTest, ClosesAtOnceWhileACameraOrTheRouterIsSilent) {
    const int silent = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0); // takes connections, and says nothing
    const sockaddr_in address = {AF_INET, htons(8000), {::inet_addr(CAMERA_IP)}, {}};
    ASSERT_EQ(::bind(silent, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    ASSERT_EQ(::listen(silent, 8), 0);
    ASSERT_EQ(service.follow(R"({"do":"onvif camera","address":"127.0.0.4"})"), 0);
    service.follow(answerTo(FrameCommand::SOURCE_STREAM_SEARCH, R"("change":{"data":[
        {"id":1,"protocol":"rtsp://","port":8000,"url":"/"},{"id":2,"protocol":"http://","port":8000,"url":"/"}]})"));
    signIn();
    const std::ptrdiff_t threads = countThreads();
    const auto expectEndAtOnce = [this, threads](const std::function<void()>& leave, std::ptrdiff_t workers) {
        for (int i = 0; i < 20; ++i) {
            std::this_thread::sleep_for(10ms);
            host().refresh();
        }
        ASSERT_TRUE(isBusy());
        const auto start = std::chrono::steady_clock::now();
        leave();
        host().refresh(2);
        EXPECT_FALSE(isBusy());
        EXPECT_LT(std::chrono::steady_clock::now() - start, 500ms);
        EXPECT_LE(countThreads(), threads + workers);
    };
    const auto open = [this] {
        openAddIpCamera();
        ASSERT_TRUE(waitForText("Virtual Hub"));
        ASSERT_TRUE(turnUntil([] { return !isBusy(); }));
        ASSERT_NO_FATAL_FAILURE(detect("Virtual Hub"));
    };

    ASSERT_NO_FATAL_FAILURE(open());
    ASSERT_NO_FATAL_FAILURE(pick("Manufactuer", "Alder"));
    ASSERT_NO_FATAL_FAILURE(pick("Model", "A-7"));
    tapText("Discovery");
    ASSERT_TRUE(waitForText(CAMERA_IP));
    tapText(CAMERA_IP);
    tapText("Next");
    tapText("Next"); // without a password the camera tells nothing
    const auto pressBack = [] {
        GlobalMethod::getInstance()->getSceneControl()->getMainPart()->getScreen()->backView();
    };
    ASSERT_NO_FATAL_FAILURE(expectEndAtOnce(pressBack, 2)); // which search the network
    EXPECT_TRUE(isShown("SETTING INFO"));
    tapText("Next");
    ASSERT_NO_FATAL_FAILURE(expectEndAtOnce(goHome, 0));

    ASSERT_NO_FATAL_FAILURE(open());
    tapText("Discovery");
    ASSERT_TRUE(waitForText("Other"));
    tapText("Other");
    ASSERT_NO_FATAL_FAILURE(fillInAddress());
    ASSERT_NO_FATAL_FAILURE(expectEndAtOnce(goHome, 0));
    ::close(silent);
}

TEST(NewIpCameraTest, WhatIsStoredCanBePlayed) {
    NewIpCamera camera;
    camera.username = "me";
    camera.password = "a&b/7";
    camera.info.url = "video?user=[USERNAME]&pwd=[PASSWORD]";
    for (const auto& [protocol, address] : {std::pair("http://", "video?user=me&pwd=a%26b%2F7"),
                                            std::pair("rtsp://", "video?user=[USERNAME]&pwd=[PASSWORD]")}) {
        camera.info.protocol = protocol;
        const Json::Value parameters = stringToJson(createAddRequest(camera, {})["parameters"].asString());
        EXPECT_EQ(parameters["videoAddress"], address);
        EXPECT_EQ(parameters["video_url"], address);
    }
}

TEST(NewIpCameraTest, TheServiceComesInWhereThereIsAWay) {
    NewIpCamera camera;
    camera.info.ipAddress = "192.168.1.20";
    camera.info.port = 554;
    const struct {
        const char* ip;
        const char* port;
        const char* expectedIp;
        int expectedPort;
    } cases[] = {{"203.0.113.9", "10000", "203.0.113.9", 10000},
                 {"", "10000", "192.168.1.20", 554},
                 {"203.0.113.9", "none", "192.168.1.20", 554}};
    for (const auto& each : cases) {
        camera.publicIp = each.ip;
        camera.publicPort = each.port;
        const Json::Value request = createAddRequest(camera, {});
        EXPECT_EQ(request["ip_address"], each.expectedIp);
        EXPECT_EQ(request["rtsp_port"], each.expectedPort);
        EXPECT_EQ(stringToJson(request["parameters"].asString())["cameraPublicIP"], each.ip);
    }
}

} // namespace
