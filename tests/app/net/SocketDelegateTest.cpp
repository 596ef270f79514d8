#include "app/net/SocketDelegate.h"

#include "tests/support/LoopbackClient.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <gmock/gmock.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <condition_variable>
#include <ctime>
#include <fstream>
#include <mutex>
#include <thread>

using testing::ElementsAre;
using namespace std::chrono_literals;

namespace {

int portOf(int socket) {
    sockaddr_in address = {};
    socklen_t length = sizeof address;
    ::getsockname(socket, reinterpret_cast<sockaddr*>(&address), &length);
    return ntohs(address.sin_port);
}

class SocketDelegateTest : public testing::Test {
protected:
    SocketDelegateTest() {
        m_loop.setAcceptCallback(m_listening, [this](int listening, int client) {
            EXPECT_EQ(listening, m_listening);
            if (m_onClient)
                m_onClient(client);
            note("accept");
        });
        m_loop.start();
    }
    ~SocketDelegateTest() override { m_loop.stop(); }

    void note(const std::string& event) {
        const std::lock_guard lock(m_mutex);
        m_events.push_back(event);
        m_changed.notify_all();
    }

    std::vector<std::string> waitForEvents(std::size_t count) {
        std::unique_lock lock(m_mutex);
        m_changed.wait_for(lock, 10s, [&] { return m_events.size() >= count; });
        return m_events;
    }

    SocketDelegate m_loop;
    int m_listening = m_loop.listen("127.0.0.1", 0, 0);
    int m_port = portOf(m_listening);
    std::function<void(int client)> m_onClient; // set it before the first peer

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::vector<std::string> m_events; // guarded by m_mutex
};

TEST_F(SocketDelegateTest, TalksWithAPeerUntilItCloses) {
    m_onClient = [this](int client) {
        m_loop.setReceiveCallback(client, [this](int socket, std::string& data, int& length) {
            EXPECT_EQ(static_cast<int>(data.size()), length);
            note(data);
            m_loop.setSendCallback(socket, [this](int again, std::string& reply, int& size) {
                reply = "reply, and more";
                size = 5;
                m_loop.setSendCallback(again, nullptr);
            });
        });
        m_loop.setCloseCallback(client, [this](int socket) {
            m_loop.closeClientSocket(socket);
            note("close");
        });
    };
    {
        const LoopbackClient peer(m_port);
        waitForEvents(1);
        peer.write("request");
        EXPECT_EQ(peer.read(100, 300), "reply");
    }
    EXPECT_THAT(waitForEvents(3), ElementsAre("accept", "request", "close"));
    std::this_thread::sleep_for(250ms);
    EXPECT_EQ(waitForEvents(3).size(), 3U);
}

TEST_F(SocketDelegateTest, LongDataReachesASlowPeerWhole) {
    int asked = 0;
    std::string sent;
    for (int i = 0; i < 1'000'000; ++i)
        sent += std::to_string(i % 977);
    m_onClient = [&](int client) {
        m_loop.setSendCallback(client, [&](int socket, std::string& data, int& length) {
            data = ++asked == 1 ? sent : "end";
            length = static_cast<int>(data.size());
            if (asked == 2)
                m_loop.setSendCallback(socket, nullptr);
        });
    };
    const LoopbackClient peer(m_port);
    std::this_thread::sleep_for(200ms);
    EXPECT_TRUE(peer.read(sent.size() + 3) == sent + "end");
}

TEST_F(SocketDelegateTest, TakesAsManyClientsAsItSays) {
    std::vector<std::unique_ptr<LoopbackClient>> peers;
    for (std::size_t i = 0; i < SocketDelegate::MAX_CLIENTS; ++i)
        peers.push_back(std::make_unique<LoopbackClient>(m_port));
    EXPECT_EQ(waitForEvents(SocketDelegate::MAX_CLIENTS).size(), SocketDelegate::MAX_CLIENTS);
    EXPECT_TRUE(LoopbackClient(m_port).isClosed());
    EXPECT_EQ(waitForEvents(0).size(), SocketDelegate::MAX_CLIENTS);

    m_loop.stop();
    for (const auto& peer : peers)
        EXPECT_TRUE(peer->isClosed());
}

TEST_F(SocketDelegateTest, RestsWhileNobodyMindsAClient) {
    const LoopbackClient silent(m_port);
    const LoopbackClient unread(m_port);
    unread.write("unread");
    { const LoopbackClient gone(m_port); }
    waitForEvents(3);
    const std::clock_t before = std::clock(); // of the processor
    std::this_thread::sleep_for(1s);
    EXPECT_LT(std::clock() - before, CLOCKS_PER_SEC / 5);
}

TEST_F(SocketDelegateTest, RefusesWhatItCanNotListenOn) {
    EXPECT_EQ(m_loop.listen("127.0.0.1", m_port, 0), -1);
    EXPECT_EQ(m_loop.listen("127.0.0.1", 0, 2), -1);
    const bool hasIPv6 = std::ifstream("/proc/net/if_inet6").peek() != EOF; // many containers don't
    const int other = hasIPv6 ? m_loop.listen("::1", 0, 1) : m_loop.listen("127.0.0.1", 0, 0);
    EXPECT_GE(other, 0);
    m_loop.closeClientSocket(other); // which it isn't
    EXPECT_EQ(::fcntl(other, F_GETFD), FD_CLOEXEC);
    m_loop.closeListenSocket(other);
    m_loop.closeListenSocket(other);
}

} // namespace
