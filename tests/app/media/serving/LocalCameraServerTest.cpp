#include "app/media/serving/LocalCameraServer.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/Md5Hasher.h"
#include "app/media/capture/CameraControllerLinux.h"
#include "app/media/capture/CameraPicture.h"
#include "app/media/capture/source/DeviceSource.h"
#include "app/media/player/Player.h"
#include "app/net/LinuxTcpClient.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"
#include "tests/app/media/serving/OwnCamera.h"
#include "tests/app/media/serving/PlayingPage.h"
#include "tests/support/AccountTest.h"
#include "tests/support/FakeSound.h"
#include "tests/support/StreamPage.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <iterator>
#include <optional>

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;
using namespace std::chrono_literals;

namespace {

constexpr LocalViewer::Patience SHORT_PATIENCE = {.request = 300ms, .progress = 300ms};

/// A client that the test plays.
class Client {
public:
    explicit Client(const LocalCameraServer& server, const std::string& request = "")
        : m_socket(TcpSocket::connect("127.0.0.1", server.getPort(), {}, 5000, m_never)) {
        m_socket.write(request);
    }

    /// Everything until the server closes the connection, or until that many bytes.
    std::string read(std::size_t limit = 1'000'000) {
        std::string text;
        char buffer[4096];
        while (text.size() < limit && m_never.waitFor(m_socket.getDescriptor(), POLLIN, 10'000)) {
            const TcpSocket::Result result = m_socket.read(buffer, sizeof buffer);
            if (result.count == 0)
                break;
            text.append(buffer, result.count);
        }
        return text;
    }

private:
    WakeEvent m_never;
    TcpSocket m_socket;
};

class LocalCameraServerTest : public AccountTest {
protected:
    static constexpr char KEY[] = "0123456789abcdef";

    LocalCameraServerTest() { account().setStreamKey(KEY); }

    static std::string get(const std::string& path) { return "GET " + path + " HTTP/1.1\r\nHost: x\r\n\r\n"; }

    std::string ask(const std::string& request) { return Client(*m_server, request).read(1); }

    std::optional<LocalCameraServer> m_server{std::in_place, 0};
};

TEST_F(LocalCameraServerTest, TheProgramsOwnViewerPlaysTheStream) {
    const OwnCamera camera;
    PlayingPage page(57);
    LinuxTcpClient viewer(LinuxNetMgr::getInstance()->getRelayPage());
    viewer.open("127.0.0.1", m_server->getPort());
    for (int i = 0; i < 5000 && page.getFrames().size() < 80; ++i) {
        ovq::EventCustonListenerManager::getInstance()->updateData(0);
        std::this_thread::sleep_for(1ms);
    }
    const std::vector<StreamFrame> frames = page.getFrames();
    ASSERT_GE(frames.size(), 80U);
    EXPECT_TRUE(frames[0].isKeyFrame());
    EXPECT_TRUE(OwnCamera::isWhole(frames));
    ASSERT_TRUE(page.header);
    EXPECT_EQ(page.header->width, 640);
    EXPECT_EQ(page.header->videoExtradata, OwnCamera::getExtradata());
}

TEST_F(LocalCameraServerTest, WhatTheCameraSeesIsOnTheViewersScreen) {
    CameraDevice device;
    device.modes = {{640, 480, 1, 30}};
    CameraControllerLinux camera([&] { return std::vector{device}; },
                                 std::make_unique<AudioController>(CAACEncoder::Framing::RAW,
                                                                   std::make_unique<FakeInput>(),
                                                                   std::make_unique<FakeOutput>()));
    camera.start(); // the test picture

    const auto start = std::chrono::steady_clock::now();
    PlayingPage page(57);
    LinuxTcpClient viewer(LinuxNetMgr::getInstance()->getRelayPage());
    viewer.open("127.0.0.1", m_server->getPort());
    StreamPage player;
    std::shared_ptr<const PlayerPicture> picture;
    for (std::size_t played = 0; !picture && std::chrono::steady_clock::now() - start < 20s;) {
        ovq::EventCustonListenerManager::getInstance()->updateData(0);
        std::this_thread::sleep_for(1ms);
        if (!page.header)
            continue;
        if (!player.header) {
            player.header = std::make_shared<StreamHeader>(*page.header);
            startPlayer(PAGE_STREAM, player, {[] { return std::make_unique<FakeOutput>(); }});
        }
        for (const std::vector<StreamFrame> frames = page.getFrames(); played < frames.size(); ++played)
            player.push(frames[played]);
        picture = getVideoFrame();
    }
    playerDetachView();
    mediaQuit();
    playerExit();
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->width, page.header->width);
    EXPECT_NEAR(picture->pixels[40], 191, 9) << "the white bar";
}

TEST_F(LocalCameraServerTest, RefusesWhatItDoesNotServe) {
    EXPECT_THAT(ask(get("/<b>&\"/")), AllOf(StartsWith("HTTP/1.1 404 OK\r\nConnection: Close\r\ncontent-length:"),
                                            HasSubstr("Can't find the /&lt;b&gt;&amp;&quot;/<hr>")));
    EXPECT_THAT(ask("PUT /video.mjpeg HTTP/1.1\r\n\r\n"),
                AllOf(StartsWith("HTTP/1.1 501 OK"), HasSubstr("<p>PUT: Httpd does not implement this method")));
    EXPECT_THAT(ask("GET_VIDEO\r\n"), StartsWith("HTTP/1.1 501 OK"));
}

TEST_F(LocalCameraServerTest, ShowsPicturesToWhoKnowsTheCamerasPassword) {
    account().setMode(2);
    const std::string pixels(4 * 3 * 2, 'p');
    CameraSnapshot::getInstance()->set(
        std::make_shared<CameraPicture>(CameraPicture{3, 2, {pixels.begin(), pixels.end()}}));
    const std::string noPassword = "/video.mjpeg?username=&password=" + md5Hex("");
    EXPECT_THAT(ask(get(noPassword)), StartsWith("HTTP/1.1 401 OK"));

    account().setOwnCameraInfo(R"({"cameraInfo":{"id":57,"username":"Admin","password":"secret"}})");
    EXPECT_THAT(ask(get(noPassword)), StartsWith("HTTP/1.1 401 OK"));
    EXPECT_THAT(ask(get("/video.mjpeg?username=admin&password=secret")), StartsWith("HTTP/1.1 401 OK"));

    std::string digest = md5Hex("secret");
    std::ranges::transform(digest, digest.begin(), ::toupper);
    Client viewer(*m_server, get("/Video.MJPEG?username=admin&password=" + digest));
    const std::string head = "\r\n--myboundary\r\nContent-Type: image/jpeg\r\nWidth: 3\r\nHeight: 2\r\n"
                             "Content-Encode: true\r\nContent-DeLength: 24\r\nContent-Length: 32\r\n\r\n";
    std::string stream;
    while (stream.size() < 800) {
        const std::string more = viewer.read(1);
        ASSERT_FALSE(more.empty());
        stream += more;
    }
    const std::size_t start = stream.find(head);
    ASSERT_NE(start, std::string::npos);
    unsigned char iv[16] = {};
    EXPECT_THAT(DecodeAESBuffer(KEY, stream.substr(start + head.size(), 32), iv), StartsWith(pixels));

    account().setMode(1);
    viewer.read(); // ends
}

TEST_F(LocalCameraServerTest, SilentClientsKeepNobodyOut) {
    m_server.emplace(0, SHORT_PATIENCE);
    const std::vector<std::unique_ptr<Client>> silent = [this] {
        std::vector<std::unique_ptr<Client>> clients;
        for (int i = 0; i < 7; ++i)
            clients.push_back(std::make_unique<Client>(*m_server));
        return clients;
    }();
    EXPECT_THAT(ask(get("/")), StartsWith("HTTP/1.1 404 OK"));
}

TEST_F(LocalCameraServerTest, SilentClientsDontPileUp) {
    constexpr int COUNT = 70;
    m_server.emplace(0, LocalViewer::Patience{.request = 4s});
    const auto countDescriptors = [] {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    };
    const auto before = countDescriptors();
    std::vector<std::unique_ptr<Client>> silent;
    for (int i = 0; i < COUNT; ++i)
        silent.push_back(std::make_unique<Client>(*m_server));
    EXPECT_THAT(ask(get("/")), StartsWith("HTTP/1.1 404 OK"));
    // Each client of this test has two of its own.
    EXPECT_LE(countDescriptors() - before, 2 * COUNT + 7 + 32);
}

TEST_F(LocalCameraServerTest, AViewerThatReadsNothingLosesItsPlace) {
    m_server.emplace(0, SHORT_PATIENCE);
    const OwnCamera camera(900'000);
    Client viewer(*m_server, "GET_VIDEO");
    std::this_thread::sleep_for(6s);
    EXPECT_LT(viewer.read(20'000'000).size(), 10'000'000U); // what the system kept for it
}

TEST_F(LocalCameraServerTest, ItsEndFreesThePortAtOnce) {
    const OwnCamera camera;
    const std::uint16_t port = m_server->getPort();
    Client viewer(*m_server, "GET_VIDEO");
    const Client silent(*m_server);
    ASSERT_FALSE(viewer.read(1000).empty());
    const auto start = std::chrono::steady_clock::now();
    m_server.reset();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);
    m_server.emplace(port);
    EXPECT_THAT(ask(get("/")), StartsWith("HTTP/1.1 404 OK"));
}

} // namespace
