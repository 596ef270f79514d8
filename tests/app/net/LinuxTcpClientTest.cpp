#include "app/net/LinuxTcpClient.h"

#include "app/net/AccountData.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/RelayPage.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>

#include <atomic>
#include <chrono>
#include <thread>

using testing::ElementsAre;
using namespace std::chrono_literals;

namespace {

std::string unit(char kind, const std::string& data) {
    return std::string{kind, 0, 0, static_cast<char>(data.size() >> 8), static_cast<char>(data.size())} + data;
}

const std::string HEADER = std::string("\x04\0", 2) + "head";

TEST(LocalStreamSplitterTest, GivesTheSameUnitsWhereverTheStreamIsCut) {
    const std::string stream =
        HEADER + unit(2, "first") + unit(3, "") + unit(0, std::string(300, 'x')) + unit(2, "last");
    for (std::size_t cut = 0; cut <= stream.size(); ++cut) {
        std::vector<std::string> parts;
        LocalStreamSplitter splitter([&](std::string_view header) { parts.emplace_back(header); },
                                     [&](std::string_view data, bool startsChain) {
                                         parts.push_back((startsChain ? "2" : "0") + std::string(data));
                                     });
        EXPECT_TRUE(splitter.feed(stream.substr(0, cut)));
        EXPECT_TRUE(splitter.feed(stream.substr(cut)));
        ASSERT_THAT(parts, ElementsAre("head", "2first", "0", "0" + std::string(300, 'x'), "2last")) << cut;
    }
}

TEST(LocalStreamSplitterTest, GivesUpOnAbsurdLengths) {
    LocalStreamSplitter splitter([](std::string_view) {}, [](std::string_view, bool) { FAIL(); });
    EXPECT_TRUE(splitter.feed(HEADER));
    EXPECT_TRUE(splitter.feed(std::string("\2\0\x40\0\0", 5)));

    LocalStreamSplitter other([](std::string_view) {}, [](std::string_view, bool) { FAIL(); });
    EXPECT_TRUE(other.feed(HEADER));
    EXPECT_FALSE(other.feed("\2\xFF\xFF\xFF\xFF"));
}

class LinuxTcpClientTest : public testing::Test, public RelayPage, public ovq::EventCustomDelegate {
protected:
    LinuxTcpClientTest() {
        AccountData::getInstance();
        ovq::EventCustonListenerManager::getInstance()->addListener(this);
        m_relayPage.set(this);
    }
    ~LinuxTcpClientTest() override {
        m_relayPage.set(nullptr);
        ovq::EventCustonListenerManager::getInstance()->removeListener(this);
    }

    int getCameraId() const override { return 0x01020304; }
    void expectStream() override { ++m_expected; }
    void decryptStreamData(std::string_view data, StreamData kind) override {
        m_units.push_back((kind == StreamData::WHOLE_UNIT ? "unit " : "piece ") + std::string(data));
        ++m_unitCount;
    }
    void onStreamHeader(const std::string& /*header*/) override {}
    void resumePlayByService() override { ++m_resumed; }
    void onServerFrameEvent(EventCustonServerFrame* frame) override {
        EXPECT_EQ(frame->getCommand(), FrameCommand::RELAY_MEDIA);
        EXPECT_EQ(frame->getType(), 1);
        m_headers.push_back(frame->getBody());
    }

    bool turnUntil(const std::function<bool()>& condition, std::chrono::milliseconds limit = 10s) {
        for (const auto end = std::chrono::steady_clock::now() + limit; !condition();) {
            if (std::chrono::steady_clock::now() > end)
                return false;
            std::this_thread::sleep_for(1ms);
            ovq::EventCustonListenerManager::getInstance()->updateData(0);
            AccountData::getInstance()->update(0.001F);
        }
        return true;
    }

    TemporaryHome m_home;
    LoopbackServer m_phone;
    RelayPageHolder m_relayPage;
    std::vector<std::string> m_headers;
    std::vector<std::string> m_units; // read after m_unitCount
    std::atomic<int> m_unitCount = 0;
    std::atomic<int> m_expected = 0;
    int m_resumed = 0;
};

TEST_F(LinuxTcpClientTest, PlaysThePhonesStream) {
    LinuxTcpClient client(m_relayPage);
    client.open("127.0.0.1", m_phone.port());
    ASSERT_TRUE(m_phone.accept());
    EXPECT_EQ(m_phone.read(), "GET_VIDEO");
    m_phone.write(HEADER);
    ASSERT_TRUE(turnUntil([this] { return !m_headers.empty(); }));
    EXPECT_EQ(m_headers[0], "\1\1\2\3\4head");
    EXPECT_EQ(m_expected, 1);
    m_phone.write(unit(2, "one") + unit(3, "two"));
    ASSERT_TRUE(turnUntil([this] { return m_unitCount == 2; }));
    EXPECT_THAT(m_units, ElementsAre("unit one", "piece two"));

    client.Disconnect();
    EXPECT_EQ(m_phone.read(), "");
    EXPECT_FALSE(m_phone.accept(100));
    EXPECT_EQ(m_resumed, 0);
}

TEST_F(LinuxTcpClientTest, LeavesAnUnreachablePhoneToTheService) {
    LinuxTcpClient client(m_relayPage);
    client.open("127.0.0.1", 1);
    EXPECT_TRUE(turnUntil([this] { return m_resumed == 1; }));
}

TEST_F(LinuxTcpClientTest, EndsAtOnceWhileItConnects) {
    m_phone.refuseToAnswer();
    const auto start = std::chrono::steady_clock::now();
    {
        LinuxTcpClient client(m_relayPage);
        client.open("127.0.0.1", m_phone.port());
        std::this_thread::sleep_for(50ms);
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, 5s) << "the network has fifteen";
    EXPECT_FALSE(turnUntil([this] { return m_resumed > 0; }, 100ms));
}

} // namespace
