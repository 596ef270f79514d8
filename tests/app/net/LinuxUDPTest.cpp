#include "app/net/LinuxUDP.h"

#include "app/foundation/Crypto.h"
#include "tests/support/DatagramPort.h"
#include "tests/support/LocalNetwork.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

using testing::ElementsAre;

namespace {

using namespace std::chrono_literals;
using namespace std::string_literals;

constexpr std::uint16_t PORT = 6161;

class LinuxUDPTest : public testing::Test {
protected:
    LinuxUDPTest() { m_endpoint.start(); }

    /// Frames as "command type encryption body", until one with this body.
    std::vector<std::string> framesUntil(const std::string& body) {
        std::unique_lock lock(m_mutex);
        const bool came = m_arrived.wait_for(
            lock, 10s, [&] { return !m_frames.empty() && m_frames.back().body.compare(0, body.size(), body) == 0; });
        EXPECT_TRUE(came) << body;
        std::vector<std::string> texts;
        for (const LinuxUDP::Frame& frame : m_frames) {
            texts.push_back(std::to_string(frame.command) + ' ' + std::to_string(frame.type) + ' ' +
                            std::to_string(frame.encryption) + ' ' + frame.body);
        }
        m_frames.clear();
        return texts;
    }

    /// The endpoint opens its sockets when it gets round to it.
    void waitUntilOpen() {
        while (!m_endpoint.sendTo(9, 0, FRAME_PLAIN, "open", "10.9.0.1"))
            std::this_thread::sleep_for(1ms);
        framesUntil("open");
    }

    LocalNetwork m_network;
    TemporaryHome m_home;
    std::mutex m_mutex;
    std::condition_variable m_arrived;
    std::vector<LinuxUDP::Frame> m_frames; // guarded by m_mutex
    LinuxUDP m_endpoint{m_home.path() + "private.pem", [this](const LinuxUDP::Frame& frame) {
                            const std::lock_guard lock(m_mutex);
                            m_frames.push_back(frame);
                            m_arrived.notify_all();
                        }};
};

TEST_F(LinuxUDPTest, CutsFramesOutOfDatagrams) {
    const DatagramPort device("10.9.0.2");
    const PeerAddress client = {parseIPv4("10.9.0.1"), PORT};
    const std::string frame = "\xFF\xFD\x01\x00\x00\x00\x00\x02{}"s;
    const std::string last = "\xFF\xFD\x02\x03\x00\x00\x00\x04last"s;
    waitUntilOpen();

    const struct {
        const char* what;
        std::string datagram;
        std::size_t frames;
    } cases[] = {
        {"one", frame, 1},
        {"two and the beginning of a third", frame + frame + frame.substr(0, 9), 2},
        {"an empty body at the end", frame + "\xFF\xFD\x01\x00\x00\x00\x00\x00"s, 1},
        {"another first byte", "\xFE" + frame, 0},
        {"nothing", "", 0},
        {"a body longer than the datagram", "\xFF\xFD\x01\x00\x00\x00\x00\x03{}"s, 0},
        {"a length that wraps around in 32 bits", "\xFF\xFD\x01\x00\xFF\xFF\xFF\xFF{}"s, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        device.send(each.datagram, client);
        device.send(last, client);
        std::vector<std::string> expected(each.frames, "1 0 253 {}");
        expected.emplace_back("2 3 253 last");
        EXPECT_EQ(framesUntil("last"), expected);
    }
}

TEST_F(LinuxUDPTest, OpensWhatIsEncryptedForThisClient) {
    generateRSAKeyPair(m_home.path() + "private.pem", m_home.path() + "public.pem");
    waitUntilOpen();
    const std::string body = EncodeRSA(m_home.read("public.pem"), "{\"status\":1}", 128);
    ASSERT_TRUE(m_endpoint.sendTo(1, 2, FRAME_RSA, body, "10.9.0.1"));
    const std::string padded = "{\"status\":1}" + std::string(116, '\0');
    EXPECT_THAT(framesUntil("{"), ElementsAre("1 2 255 " + padded));
}

TEST_F(LinuxUDPTest, SendsToOneDeviceOrToAll) {
    const DatagramPort device("10.9.0.2", PORT);
    const DatagramPort all("255.255.255.255", PORT);
    waitUntilOpen();
    EXPECT_TRUE(m_endpoint.sendTo(3, 1, FRAME_PLAIN, "{}", "10.9.0.2"));
    EXPECT_EQ(device.receive(), "\xFF\xFD\x03\x01\x00\x00\x00\x02{}"s);
    EXPECT_TRUE(m_endpoint.sendToGroup(2, 1, FRAME_PLAIN, "{}"));
    EXPECT_EQ(all.receive(), "\xFF\xFD\x02\x01\x00\x00\x00\x02{}"s);
    EXPECT_FALSE(m_endpoint.sendTo(3, 1, FRAME_PLAIN, "{}", "no address"));
}

TEST_F(LinuxUDPTest, TellsOnceThatItCantSend) {
    waitUntilOpen();
    for (int failure = 0; failure < 2; ++failure) {
        testing::internal::CaptureStderr();
        for (int i = 0; i < 3; ++i)
            EXPECT_FALSE(m_endpoint.sendTo(3, 1, FRAME_PLAIN, "{}", "no address"));
        EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::MatchesRegex("send error: [^\n]*\n"));
        EXPECT_TRUE(m_endpoint.sendTo(3, 1, FRAME_PLAIN, "{}", "10.9.0.2"));
    }
}

TEST_F(LinuxUDPTest, FollowsTheNetworkToIPv6AndBack) {
    waitUntilOpen();
    m_endpoint.useIPv6(true);
    while (!m_endpoint.sendTo(2, 1, FRAME_PLAIN, "six", "10.9.0.2"))
        std::this_thread::sleep_for(1ms);
    // The sender is in the group itself, wherever the frame was meant to go.
    EXPECT_THAT(framesUntil("six"), ElementsAre("2 1 253 six"));

    m_endpoint.useIPv6(false);
    waitUntilOpen();
}

TEST_F(LinuxUDPTest, SendsFromManyThreadsWhileItsSocketsAreReopened) {
    waitUntilOpen();
    std::vector<std::thread> senders;
    for (int i = 0; i < 3; ++i) {
        senders.emplace_back([this] {
            for (int count = 0; count < 300; ++count)
                m_endpoint.sendTo(1, 1, FRAME_PLAIN, "{}", "10.9.0.3");
        });
    }
    for (int count = 0; count < 100; ++count) {
        m_endpoint.closeSockets();
        std::this_thread::sleep_for(100us);
    }
    for (std::thread& sender : senders)
        sender.join();
    waitUntilOpen();
}

} // namespace
