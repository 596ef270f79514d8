#include "app/net/ServerLink.h"

#include "app/net/FrameFormat.h"
#include "app/net/FrameSplitter.h"
#include "app/net/HostResolver.h"
#include "app/net/WakeEvent.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/NetworkNamespace.h"
#include "tests/support/SlowNetwork.h"

#include <atomic>
#include <chrono>
#include <future>

namespace {

using namespace std::chrono_literals;

std::string frame(int number, std::size_t size) {
    std::string body = std::to_string(number);
    body.resize(size, ' ');
    return buildFrame({.sequence = static_cast<std::uint32_t>(number), .command = FrameCommand::RECORDED_FILE}, body,
                      FRAME_PLAIN, "");
}

class ServerLinkTest : public testing::Test {
protected:
    explicit ServerLinkTest(int timeout = 15) { connect(timeout); }

    void connect(int timeout) {
        const std::vector<SocketAddress> addresses = resolveHost("127.0.0.1", m_server.port(), 1000, m_never);
        m_link = std::make_unique<ServerLink>(TcpSocket::connect(addresses.at(0), {}, 1000, m_never),
                                              ServerLink::KeepAlive::WHEN_QUIET, timeout, [this] { m_broken = true; });
        m_server.accept();
        m_link->start();
    }

    /// Reads as long as something comes, and notes the numbers of the whole frames.
    void readFrames(int pauseInMilliseconds) {
        FrameSplitter splitter([] { return std::string(); },
                               [this](int /*encryption*/, std::string_view payload) {
                                   m_received.push_back(std::stoi(std::string(payload.substr(FRAME_HEADER_SIZE))));
                               });
        for (std::string bytes = m_server.read(); !bytes.empty(); bytes = m_server.read(65'536, 500)) {
            splitter.feed(bytes);
            std::this_thread::sleep_for(std::chrono::milliseconds(pauseInMilliseconds));
        }
    }

    LoopbackServer m_server;
    WakeEvent m_never;
    std::atomic<bool> m_broken = false;
    std::unique_ptr<ServerLink> m_link;
    std::vector<int> m_received;
};

std::vector<int> numbersUpTo(int count) {
    std::vector<int> numbers(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i)
        numbers[static_cast<std::size_t>(i)] = i;
    return numbers;
}

TEST_F(ServerLinkTest, ASlowReaderGetsEveryQueuedFrameWhole) {
    constexpr int COUNT = 3000;
    for (int i = 0; i < COUNT; ++i)
        m_link->queue(frame(i, 1000));
    readFrames(2);
    EXPECT_EQ(m_received, numbersUpTo(COUNT));
    m_link->end();
    EXPECT_FALSE(m_broken);
}

TEST_F(ServerLinkTest, FramesThatMustNotWaitGoOutWholeOrNotAtAll) {
    int sent = 0;
    while (m_link->sendNow(frame(sent, 10'000)))
        ASSERT_LT(++sent, 10'000);
    readFrames(0);
    EXPECT_EQ(m_received, numbersUpTo(sent));
    EXPECT_TRUE(m_link->sendNow(frame(sent, 10)));
    m_link->end();
}

TEST_F(ServerLinkTest, UploadsWaitForRoom) {
    constexpr int COUNT = 2000;
    std::thread upload([this] {
        for (int i = 0; i < COUNT; ++i)
            EXPECT_TRUE(m_link->sendWaiting(frame(i, 1024)));
    });
    readFrames(1);
    upload.join();
    EXPECT_EQ(m_received, numbersUpTo(COUNT));
    m_link->end();
}

TEST_F(ServerLinkTest, ReportsAPeerThatReadsNothing) {
    m_link->end();
    connect(1);
    m_link->queue(frame(0, 4'000'000));
    for (int i = 0; i < 100 && !m_broken; ++i)
        std::this_thread::sleep_for(50ms);
    EXPECT_TRUE(m_broken);
    m_link->end();
}

TEST_F(ServerLinkTest, QueuedFramesStillLeaveAtTheEnd) {
    m_link->queue(frame(0, 100));
    m_link->queue(frame(1, 100));
    m_link->end();
    m_link->queue(frame(2, 100));
    EXPECT_FALSE(m_link->sendNow(frame(2, 100)));
    readFrames(0);
    EXPECT_EQ(m_received, numbersUpTo(2));
}

TEST_F(ServerLinkTest, AtTheEndASlowReaderGetsTheTimeItIsGiven) {
    m_link->queue(frame(0, 4'000'000));
    m_link->queue(frame(1, 100));
    std::thread end([this] { m_link->end(20s); });
    readFrames(1);
    end.join();
    EXPECT_EQ(m_received, numbersUpTo(2));
}

TEST_F(ServerLinkTest, AtTheEndNobodyWaitsForAPeerThatReadsNothing) {
    m_link->queue(frame(0, 4'000'000));
    auto upload = std::async(std::launch::async, [this] { return m_link->sendWaiting(frame(1, 10)); });
    const auto start = std::chrono::steady_clock::now();
    m_link->end(200ms);
    EXPECT_FALSE(upload.get());
    const auto time = std::chrono::steady_clock::now() - start;
    EXPECT_GE(time, 200ms);
    EXPECT_LT(time, 5s);
}

class CutServerLinkTest : private NetworkNamespace, public ServerLinkTest {
protected:
    CutServerLinkTest() : ServerLinkTest(1) {}
    using NetworkNamespace::setLineUp;
};

TEST_F(CutServerLinkTest, NothingArrivesAfterItsTime) {
    setLineUp(false);
    m_link->queue(frame(0, 100));
    m_link->end();
    m_link.reset(); // the system would go on trying for minutes
    std::this_thread::sleep_for(2s);
    setLineUp(true);
    EXPECT_EQ(m_server.read(100, 4000), "");
}

class SlowServerLinkTest : private SlowNetwork, public ServerLinkTest {
protected:
    SlowServerLinkTest() : SlowNetwork(600), ServerLinkTest(1) {}
};

TEST_F(SlowServerLinkTest, ASlowLineIsNoDeadOne) {
    m_link->queue(frame(0, 400'000)); // more than the socket takes at once
    auto upload = std::async(std::launch::async, [this] { return m_link->sendWaiting(frame(1, 10)); });
    while (upload.wait_for(0s) != std::future_status::ready)
        m_server.read();
    EXPECT_TRUE(upload.get());
    EXPECT_FALSE(m_broken);
    m_link->end();
}

TEST_F(ServerLinkTest, KeepsAQuietConnectionOpen) {
    m_link->update(3.0F);
    EXPECT_EQ(m_server.read(16, 300), "");
    m_link->update(0.1F);
    EXPECT_EQ(m_server.read(16), "\xFE");
    EXPECT_EQ(m_server.read(16, 300), "");

    m_link->update(2.9F);
    m_link->queue(frame(0, 1));
    EXPECT_EQ(m_server.read(), frame(0, 1));
    m_link->update(0.2F);
    EXPECT_EQ(m_server.read(16, 300), "");
    m_link->end();
}

} // namespace
