#include "app/foundation/NativeProxy.h"
#include "app/net/P2PClient.h"
#include "tests/app/media/serving/PlayingPage.h"
#include "tests/support/HomeTest.h"
#include "tests/support/NetworkNamespace.h"

#include <csignal>
#include <sys/wait.h>

using namespace engine;

namespace {

constexpr int CAMERA = 80; // which the service gives to a device that is a camera

/// A second device, on which somebody signs in and leaves it alone as a camera.
class CameraDevice final : private NativeProxy, public ScreenTest {
public:
    explicit CameraDevice(const std::string& gateway) {
        NativeProxy::setInstance(this);
        GatewayHost = GatewayAddress = gateway; // before anything connects
        ServerChangeMgr::getInstance();
    }

    void run() {
        AccountData* account = AccountData::getInstance();
        signInAs(CAMERA_MODE);
        waitForText("Stopped");
        // The viewers hear of its peer id with its next settings.
        turnUntil([account] { return account->getPeerId() != 0; }, std::chrono::seconds(60));
        tap({40, 1138 - 85});
        while (::getppid() != 1)
            turnUntil([] { return false; }, std::chrono::seconds(1));
    }

private:
    std::string getDeviceUUID() override { return "a device of its own"; }
    void TestBody() override {}
};

/// Runs a `CameraDevice` beside the test. Make it before any thread is started.
class CameraProcess {
public:
    CameraProcess() {
        if (::pipe(m_gateway) != 0)
            std::abort();
        m_process = ::fork();
        if (m_process != 0)
            return;
        char gateway[64] = {};
        if (::read(m_gateway[0], gateway, sizeof gateway - 1) > 0)
            CameraDevice(gateway).run();
        ::_exit(0);
    }
    ~CameraProcess() {
        ::kill(m_process, SIGKILL);
        ::waitpid(m_process, nullptr, 0);
    }

    void start(const std::string& gateway) const {
        ASSERT_EQ(::write(m_gateway[1], gateway.data(), gateway.size()), std::ssize(gateway));
    }

private:
    int m_gateway[2]{};
    pid_t m_process = -1;
};

class TwoDevicesTest : private NetworkNamespace, private CameraProcess, public HomeTest {
protected:
    void SetUp() override {
        start(service.address());
        signIn();
        ASSERT_TRUE(turnUntil([this] { return peerId() != 0; }, std::chrono::seconds(60)));
    }

    int peerId() const { return jsonInt(stringToJson(account->getCameraById(CAMERA).parameters), "peerId"); }

    bool plays(const PlayingPage& page) {
        return turnUntil([&] { return page.getFrames().size() > 20; }) && page.header &&
               page.getFrames()[0].isKeyFrame();
    }
};

TEST_F(TwoDevicesTest, OneWatchesTheOtherThroughTheServiceAndWithoutIt) {
    LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    {
        const PlayingPage page(CAMERA);
        connection->startNetConnect();
        ASSERT_TRUE(turnUntil([&] { return connection->isNetConnectReady(); }));
        connection->sendFrame(FrameCommand::RELAY_CONTROL, FRAME_REQUEST, R"({"command":1,"cameraId":80})", FRAME_AES,
                              SERVER_ADDR_ID);
        EXPECT_TRUE(plays(page));
        connection->sendFrame(FrameCommand::RELAY_CONTROL, FRAME_REQUEST, R"({"command":3,"cameraId":80})", FRAME_AES,
                              SERVER_ADDR_ID);
    }

    const PlayingPage page(CAMERA);
    P2PClient* peers = connection->getPeerClient();
    ASSERT_TRUE(peers && turnUntil([&] { return peers->isRegistered(); }));
    ASSERT_TRUE(peers->connectToPeer(peerId()));
    ASSERT_TRUE(turnUntil([&] { return peers->getPeerState(peerId()) > P2PClient::PeerState::SEARCHING; }));
    peers->sendDataRequest(peerId(), P2PInputBuffer::LIVE_STREAM, 1);
    EXPECT_TRUE(plays(page));
    peers->sendStop(peerId(), 1);
}

} // namespace
