#include "app/net/P2PClient.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/ConnectionValues.h"
#include "app/net/EventCustonListenerManager.h"
#include "tests/support/NetworkNamespace.h"
#include "tests/support/PeerLine.h"
#include "tests/support/ServiceProcess.h"
#include "tests/support/TemporaryHome.h"
#include "tests/support/TestClient.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <random>
#include <thread>

namespace {

constexpr int RECORDING = 4; // any kind but the live stream

class P2PClientTest : public testing::Test, public ovq::EventCustomDelegate {
protected:
    P2PClientTest() {
        WritablePath = m_home.path();
        setClientAddrId(7);
        AccountData::getInstance();
        ovq::EventCustonListenerManager::getInstance()->addListener(this);
    }
    ~P2PClientTest() override { ovq::EventCustonListenerManager::getInstance()->removeListener(this); }

    void onServerFrameEvent(EventCustonServerFrame* frame) override { m_frames.push_back(*frame); }

    static bool waitUntil(const std::function<bool()>& condition) {
        for (int i = 0; i < 10'000; ++i) {
            if (condition())
                return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return false;
    }

    NetworkNamespace m_network;
    TemporaryHome m_home;
    std::vector<EventCustonServerFrame> m_frames;
};

std::string header(char kind, std::size_t length) {
    const auto fields = packInt32(57, static_cast<int>(length));
    return kind + std::string(fields.data(), fields.size());
}

/// A camera and a viewer that have found each other.
struct Pair {
    explicit Pair(
        const PeerLine::Faults& faults = {}, P2PClient::LiveUnitHandler onUnit = [](auto) {})
        : line(faults),
          camera(PeerLine::HOST, PeerLine::PORT, P2PClient::Role::CAMERA, [](auto) {}),
          viewer(PeerLine::HOST, PeerLine::PORT, P2PClient::Role::VIEWER, std::move(onUnit)) {}

    bool connect() {
        while (!viewer.isRegistered() || !camera.isRegistered())
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        viewer.connectToPeer(PeerLine::CAMERA_ID);
        while (viewer.getPeerState(PeerLine::CAMERA_ID) != P2PClient::PeerState::HEARD)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return true;
    }

    PeerLine line;
    P2PClient camera;
    P2PClient viewer;
};

} // namespace

TEST_F(P2PClientTest, CarriesALongStreamOverABadLine) {
    constexpr std::size_t TOTAL = 20'000'000;
    constexpr std::size_t IN_FLIGHT = 400'000;
    std::string sent(TOTAL, '\0');
    std::mt19937 random(1);
    for (char& byte : sent)
        byte = static_cast<char>(random());
    std::string received;
    received.reserve(TOTAL);
    std::atomic<std::size_t> receivedSize = 0;
    Pair pair({.lost = 0.05, .doubled = 0.02, .swapped = 0.02}, [&](std::string_view unit) {
        if (unit[0] == 3) {
            received += unit.substr(P2PInputBuffer::LIVE_HEADER_SIZE);
            receivedSize = received.size();
        }
    });
    ASSERT_TRUE(pair.connect());
    pair.viewer.sendDataRequest(PeerLine::CAMERA_ID, P2PInputBuffer::LIVE_STREAM, 3);
    ASSERT_TRUE(waitUntil([&] { return pair.camera.sendToPeers(1, header(1, 1) + 'h'); }));

    for (std::size_t at = 0; at < TOTAL;) {
        ASSERT_TRUE(waitUntil([&] { return at < receivedSize + IN_FLIGHT; })) << "Stuck at " << receivedSize;
        const std::size_t size = std::min<std::size_t>(1 + random() % 60'000, TOTAL - at);
        pair.camera.sendToPeers(1, header(3, size) + sent.substr(at, size));
        at += size;
    }
    // A live stream goes on, which pushes the last chunk out.
    ASSERT_TRUE(waitUntil([&] {
        pair.camera.sendToPeers(1, header(2, 100) + std::string(100, 'x'));
        return receivedSize == TOTAL;
    }));
    EXPECT_TRUE(received == sent);
}

TEST_F(P2PClientTest, MeetsAPeerThroughTheRendezvousServer) {
    const ServiceProcess service;
    std::atomic<int> units = 0;
    P2PClient camera(service.address(), PeerLine::PORT, P2PClient::Role::CAMERA, [](auto) {});
    P2PClient viewer(service.address(), PeerLine::PORT, P2PClient::Role::VIEWER, [&units](auto) { ++units; });
    ASSERT_TRUE(waitUntil([&] { return camera.isRegistered() && viewer.isRegistered(); }));

    constexpr int NOBODY = 12345;
    EXPECT_TRUE(viewer.connectToPeer(NOBODY));
    EXPECT_EQ(viewer.getPeerState(NOBODY), P2PClient::PeerState::SEARCHING);
    EXPECT_TRUE(waitUntil([&] { return viewer.getPeerState(NOBODY) == P2PClient::PeerState::FAILED; }));

    const int cameraId = static_cast<int>(AccountData::getInstance()->getPeerId());
    EXPECT_TRUE(viewer.connectToPeer(cameraId));
    ASSERT_TRUE(waitUntil([&] { return viewer.getPeerState(cameraId) == P2PClient::PeerState::HEARD; }));
    viewer.sendDataRequest(cameraId, P2PInputBuffer::LIVE_STREAM, 1);
    EXPECT_TRUE(waitUntil([&] {
        camera.sendToPeers(P2PInputBuffer::LIVE_STREAM, header(1, 1000) + std::string(1000, 'x'));
        return units > 0;
    }));
}

TEST(PeerStreamTest, ReachesThePageThatPlays) {
    struct Page : RelayPage {
        int getCameraId() const override { return 57; }
        void decryptStreamData(std::string_view data, StreamData kind) override {
            const std::lock_guard lock(mutex);
            stream += kind == StreamData::WHOLE_UNIT ? '|' : '+';
            stream += data;
        }
        void expectStream() override {}
        void onStreamHeader(const std::string& header) override { this->header = header; }
        void resumePlayByService() override {}

        std::string header;
        std::mutex mutex;
        std::string stream;
    } page;
    const NetworkNamespace network;
    const TemporaryHome home;
    const ServiceProcess service;
    TestClient client(home, service.address());
    ASSERT_TRUE(client.signIn("nora@lindqvist.example", "lighthouse7"));
    LinuxNetMgr* manager = LinuxNetMgr::getInstance();
    manager->getRelayPage().set(&page);

    P2PClient camera(service.address(), PeerLine::PORT, P2PClient::Role::CAMERA, [](auto) {});
    ASSERT_TRUE(client.turnUntil([&] { return camera.isRegistered() && manager->getPeerClient()->isRegistered(); }));
    P2PClient& viewer = *manager->getPeerClient();
    const int cameraId = static_cast<int>(AccountData::getInstance()->getPeerId());
    ASSERT_TRUE(viewer.connectToPeer(cameraId));
    ASSERT_TRUE(client.turnUntil([&] { return viewer.getPeerState(cameraId) == P2PClient::PeerState::HEARD; }));
    viewer.sendDataRequest(cameraId, P2PInputBuffer::LIVE_STREAM, 1);
    ASSERT_TRUE(client.turnUntil([&] { return camera.sendToPeers(1, header(1, 4) + "head"); }));
    camera.sendToPeers(1, header(2, 3) + "key");
    camera.sendToPeers(1, header(3, 4) + "rest");
    camera.sendToPeers(1, header(2, 5000) + std::string(5000, 'x')); // pushes the others out
    EXPECT_TRUE(client.turnUntil([&] {
        const std::lock_guard lock(page.mutex);
        return page.header == "head" && page.stream == "|key+rest";
    }));
    manager->getRelayPage().set(nullptr);
}

TEST_F(P2PClientTest, MovesOnFromOneStreamToAnother) {
    Pair pair;
    ASSERT_TRUE(pair.connect());
    const auto sendRecording = [&](char content) {
        const std::string data(2000, content);
        const auto length = packInt32(static_cast<int>(data.size()));
        return pair.camera.sendToPeers(RECORDING, '\1' + std::string(length.data(), length.size()) + data);
    };
    for (int cookie = 1; cookie <= 3; ++cookie) {
        // Chunks of the request before are still on their way.
        m_frames.clear();
        pair.viewer.sendDataRequest(PeerLine::CAMERA_ID, RECORDING, cookie);
        const char content = static_cast<char>('a' + cookie);
        EXPECT_TRUE(waitUntil([&] {
            sendRecording(content);
            ovq::EventCustonListenerManager::getInstance()->updateData(0);
            return !m_frames.empty() && m_frames.back().getBody() == std::string(2000, content);
        })) << cookie;
        EXPECT_EQ(m_frames.back().getCommand(), FrameCommand::PLAYER_CAMERA_CHANNEL);
        EXPECT_EQ(m_frames.back().getSrcAddrId(), PeerLine::CAMERA_ID);
        EXPECT_EQ(m_frames.back().getDstAddrId(), 7);
    }
    pair.viewer.sendStop(PeerLine::CAMERA_ID, 3);
    EXPECT_TRUE(waitUntil([&] { return !sendRecording('z'); })) << "The camera goes on sending.";
}

TEST_F(P2PClientTest, ObeysOnlyWhoMaySpeak) {
    const DatagramPort rendezvous("127.0.0.1", PeerLine::PORT);
    const DatagramPort stranger("127.0.0.2");
    const DatagramPort viewer("127.0.0.3");
    const PeerAddress local = {parseIPv4(PeerLine::HOST), PeerSocket::FIRST_LOCAL_PORT + 1};
    P2PClient camera(PeerLine::HOST, PeerLine::PORT, P2PClient::Role::CAMERA, [](auto) {});
    const std::string registration = rendezvous.receive();
    EXPECT_EQ(registration, std::string("\x01\xFF\xFF\xFF\xFF\0\0\0\0\x01\0\0\0\x07\xA2\x38", 16));

    const std::string registered = peerMessage(PeerMessage::REGISTERED, 0, 12, 0x7F000001, -1);
    int ownId = -1;
    const auto handled = [&] { // waits until the client has got through all before
        stranger.send(peerMessage(PeerMessage::LOCAL_SEARCH, 1, ownId), local);
        return !stranger.receive().empty();
    };
    stranger.send(registered, local);
    ASSERT_TRUE(handled());
    EXPECT_FALSE(camera.isRegistered());
    rendezvous.send(registered, local);
    EXPECT_EQ(rendezvous.receive(), peerMessage(PeerMessage::HELLO, 12, 0));
    EXPECT_EQ(AccountData::getInstance()->getPeerId(), 12U);
    ownId = 12;

    viewer.send(peerMessage(PeerMessage::DATA_REQUEST, 5, 12, 1, 9), local);
    stranger.send(peerMessage(PeerMessage::STOP, 5, 12, 9), local);
    stranger.send(peerMessage(PeerMessage::END_OF_TRANSFER, 5, 12, 9), local);
    stranger.send(peerMessage(PeerMessage::REGISTER_AGAIN, 0, 12), local);
    for (int type = 0; type < 256; ++type) { // cut short everywhere
        if (type == static_cast<int>(PeerMessage::LOCAL_SEARCH))
            continue;
        const std::string message = peerMessage(static_cast<PeerMessage>(type), 5, 12, 9, 0, 0);
        for (std::size_t size = 0; size < 17; ++size) {
            stranger.send(message.substr(0, size), local);
            rendezvous.send(message.substr(0, size), local);
        }
    }
    ASSERT_TRUE(handled());
    EXPECT_TRUE(camera.sendToPeers(1, "\1"));
    viewer.send(peerMessage(PeerMessage::STOP, 5, 12, 9), local);
    ASSERT_TRUE(handled());
    EXPECT_FALSE(camera.sendToPeers(1, "\1"));
}

TEST_F(P2PClientTest, ServesFourViewers) {
    struct Phone : ClientDelegate {
        ~Phone() override { setInstance(nullptr); }
        void startP2PPlay() override { hasStarted = true; }
        void stopP2PPlay() override { hasStopped = true; }
        std::atomic<bool> hasStarted = false;
        std::atomic<bool> hasStopped = false;
    } phone;
    ClientDelegate::setInstance(&phone);
    AccountData::getInstance()->setMode(2);
    const DatagramPort viewers("127.0.0.3");
    const PeerAddress local = {parseIPv4(PeerLine::HOST), PeerSocket::FIRST_LOCAL_PORT + 1};
    P2PClient camera(PeerLine::HOST, PeerLine::PORT, P2PClient::Role::CAMERA, [](auto) {});
    for (int viewer = 1; viewer <= 5; ++viewer)
        viewers.send(peerMessage(PeerMessage::DATA_REQUEST, viewer, -1, viewer, 9), local);
    const auto handled = [&] {
        viewers.send(peerMessage(PeerMessage::LOCAL_SEARCH, 77, -1), local);
        return !viewers.receive().empty();
    };
    ASSERT_TRUE(handled());
    EXPECT_TRUE(camera.sendToPeers(4, "\1"));
    EXPECT_FALSE(camera.sendToPeers(5, "\1"));
    for (int viewer = 1; viewer <= 4; ++viewer) {
        EXPECT_FALSE(phone.hasStopped);
        viewers.send(peerMessage(PeerMessage::STOP, viewer, -1, 9), local);
        ASSERT_TRUE(handled());
    }
    EXPECT_TRUE(phone.hasStarted);
    EXPECT_TRUE(phone.hasStopped) << "The phone goes on filming for nobody.";
}

TEST_F(P2PClientTest, ChangesItsRole) {
    const DatagramPort rendezvous("127.0.0.1", PeerLine::PORT);
    P2PClient client(PeerLine::HOST, PeerLine::PORT, P2PClient::Role::VIEWER, [](auto) {});
    PeerAddress sender;
    rendezvous.receive(5000, &sender);
    EXPECT_EQ(sender.port, PeerSocket::FIRST_LOCAL_PORT);
    client.setCameraMode(false);
    client.setCameraMode(true);
    EXPECT_EQ(rendezvous.receive(), peerMessage(PeerMessage::SIGN_OFF, -1, 0));

    const PeerAddress local = {sender.host, PeerSocket::FIRST_LOCAL_PORT + 1};
    EXPECT_TRUE(waitUntil([&] {
        rendezvous.send(peerMessage(PeerMessage::REGISTER_AGAIN, 0, 0), local);
        return rendezvous.receive(1, &sender)[0] == static_cast<char>(PeerMessage::REGISTER);
    }));
    EXPECT_EQ(sender.port, local.port);
}

TEST_F(P2PClientTest, StaysUsableFromAllThreadsAtOnce) {
    Pair pair;
    ASSERT_TRUE(pair.connect());
    std::atomic<bool> running = true;
    std::thread stream([&] {
        const std::string unit = header(1, 5000) + std::string(5000, 'x');
        while (running) {
            pair.camera.sendToPeers(1, unit);
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
    });
    std::thread roles([&] {
        for (bool camera = true; running; camera = !camera) {
            pair.viewer.setCameraMode(camera);
            std::this_thread::sleep_for(std::chrono::milliseconds(7));
        }
    });
    for (int cookie = 0; cookie < 100; ++cookie) {
        pair.viewer.sendDataRequest(PeerLine::CAMERA_ID, 1, cookie);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        pair.viewer.endTransfer(PeerLine::CAMERA_ID, cookie % 2 == 0, cookie);
        pair.viewer.getPeerState(PeerLine::CAMERA_ID);
        pair.viewer.sendStop(PeerLine::CAMERA_ID, cookie);
    }
    running = false;
    stream.join();
    roles.join();
}
