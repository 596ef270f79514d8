#include "app/foundation/NativeProxy.h"
#include "app/net/P2PClient.h"
#include "app/net/account/ServerRequests.h"
#include "tests/app/media/serving/PlayingPage.h"
#include "tests/support/HomeTest.h"
#include "tests/support/NetworkNamespace.h"

#include <csignal>
#include <sys/wait.h>

using namespace engine;

namespace {

constexpr int CAMERA = 80; // which the service gives to a device that is a camera
constexpr int GREENHOUSE = 64;

/// A second device, on which somebody signs in and leaves it alone as a camera or a hub.
class SecondDevice final : private NativeProxy, public ScreenTest {
public:
    explicit SecondDevice(const std::string& gateway) {
        NativeProxy::setInstance(this);
        GatewayHost = GatewayAddress = gateway; // before anything connects
        ServerChangeMgr::getInstance();
    }

    void run(DeviceMode mode) {
        signInAs(mode);
        if (mode == CAMERA_MODE)
            switchCameraOn();
        while (::getppid() != 1)
            turnUntil([] { return false; }, std::chrono::seconds(1));
    }

private:
    void switchCameraOn() {
        waitForText("Stopped");
        // The viewers hear of its peer id with its next settings.
        turnUntil([] { return AccountData::getInstance()->getPeerId() != 0; }, std::chrono::seconds(60));
        tap({40, 1138 - 85});
    }
    std::string getDeviceUUID() override { return "a device of its own"; }
    void TestBody() override {}
};

/// Runs a `SecondDevice` beside the test. Make it before any thread is started.
class SecondProcess {
public:
    SecondProcess() {
        if (::pipe(m_orders) != 0)
            std::abort();
        m_process = ::fork();
        if (m_process != 0)
            return;
        Order order{};
        if (::read(m_orders[0], &order, sizeof order) == sizeof order)
            SecondDevice(order.gateway).run(order.mode);
        ::_exit(0);
    }
    ~SecondProcess() {
        ::kill(m_process, SIGKILL);
        ::waitpid(m_process, nullptr, 0);
    }

    void start(const std::string& gateway, DeviceMode mode) const {
        Order order{mode, {}};
        gateway.copy(order.gateway, sizeof order.gateway - 1);
        ASSERT_EQ(::write(m_orders[1], &order, sizeof order), ssize_t{sizeof order});
    }

private:
    struct Order {
        DeviceMode mode;
        char gateway[64];
    };

    int m_orders[2]{};
    pid_t m_process = -1;
};

class TwoDevicesTest : private NetworkNamespace, private SecondProcess, public HomeTest {
protected:
    void startDevice(DeviceMode mode) {
        start(service.address(), mode);
        signIn();
    }

    static void control(RelayCommand command, int cameraId) {
        MYJson::Value request;
        request["command"] = static_cast<int>(command);
        request["cameraId"] = cameraId;
        requestFromServer(FrameCommand::RELAY_CONTROL, jsonToString(request));
    }
    bool isRelayed(int cameraId) {
        const PlayingPage page(cameraId);
        LinuxNetMgr* connection = LinuxNetMgr::getInstance();
        connection->startNetConnect();
        turnUntil([&] { return connection->isNetConnectReady(); });
        control(RelayCommand::START, cameraId);
        const bool isPlaying = plays(page);
        control(RelayCommand::STOP, cameraId);
        return isPlaying;
    }

    unsigned peerId() const { return account->getCameraById(CAMERA).parameters.peerId; }

    bool plays(const PlayingPage& page) {
        return turnUntil([&] { return page.getFrames().size() > 20; }) && page.header &&
               page.getFrames()[0].isKeyFrame();
    }
};

TEST_F(TwoDevicesTest, OneWatchesTheOtherThroughTheServiceAndWithoutIt) {
    startDevice(CAMERA_MODE);
    ASSERT_TRUE(turnUntil([this] { return peerId() != 0; }, std::chrono::seconds(60)));
    EXPECT_TRUE(isRelayed(CAMERA));

    const PlayingPage page(CAMERA);
    P2PClient* peers = LinuxNetMgr::getInstance()->getPeerClient();
    ASSERT_TRUE(peers && turnUntil([&] { return peers->isRegistered(); }));
    ASSERT_TRUE(peers->connectToPeer(peerId()));
    ASSERT_TRUE(turnUntil([&] { return peers->getPeerState(peerId()) > P2PClient::PeerState::SEARCHING; }));
    peers->sendDataRequest(peerId(), P2PInputBuffer::LIVE_STREAM, 1);
    EXPECT_TRUE(plays(page));
    peers->sendStop(peerId(), 1);
}

TEST_F(TwoDevicesTest, OneWatchesACameraOfTheOthersHub) {
    service.follow(R"({"do":"camera","camera":64,"address":")" + service.address() + R"("})");
    startDevice(HUB_MODE);
    ASSERT_TRUE(turnUntil([this] { return account->getCameraById(GREENHOUSE).hubId == CAMERA; }));
    EXPECT_TRUE(isRelayed(GREENHOUSE));
}

} // namespace
