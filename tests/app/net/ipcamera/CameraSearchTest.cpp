#include "app/net/ipcamera/CameraSearch.h"

#include "app/net/ipcamera/PortForwarding.h"
#include "app/net/ipcamera/StreamSearch.h"
#include "tests/support/LocalNetwork.h"
#include "tests/support/UPnPGateway.h"

#include <gmock/gmock.h>

#include <arpa/inet.h>

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

namespace {

class Listener {
public:
    Listener(const char* host, std::uint16_t port) {
        const int reuse = 1;
        ::setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &reuse, sizeof reuse);
        const sockaddr_in address = {AF_INET, htons(port), {::inet_addr(host)}, {}};
        if (::bind(m_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
            ::listen(m_socket, 8) != 0)
            ADD_FAILURE() << host << ':' << port;
    }
    ~Listener() { ::close(m_socket); }
    Listener(const Listener&) = delete;
    Listener& operator=(const Listener&) = delete;

private:
    const int m_socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
};

/// Answers each search for cameras with one datagram after the other.
class Crowd {
public:
    explicit Crowd(std::vector<std::string> addresses)
        : m_thread([this, addresses = std::move(addresses)](const std::stop_token& stop) {
              while (!stop.stop_requested()) {
                  PeerAddress client;
                  if (m_port.receive(20, &client).find("dn:NetworkVideoTransmitter") == std::string::npos)
                      continue;
                  for (const std::string& address : addresses)
                      m_port.send("<d:XAddrs>" + address + "</d:XAddrs>", client);
              }
          }) {}

private:
    const DatagramPort m_port{"239.255.255.250", 3702};
    std::jthread m_thread;
};

template <class Condition>
bool waitUntil(const Condition& condition) {
    for (const auto end = Clock::now() + 10s; Clock::now() < end; std::this_thread::sleep_for(5ms))
        if (condition())
            return true;
    return false;
}

class CameraSearchTest : public testing::Test {
protected:
    const LocalNetwork m_network;
};

TEST_F(CameraSearchTest, HearsEachCameraOnceAndFindsWebPages) {
    const Listener web("10.9.0.2", 80);
    const Crowd crowd({"http://10.9.0.3:8899/first", "http://10.9.0.3/second", "nonsense", "http://10.9.0.2/onvif"});
    CameraSearch search("10.9.0.1");
    ASSERT_TRUE(waitUntil([&] { return search.getOnvifDevices().size() == 2; })); // long before the search has ended
    EXPECT_EQ(search.getOnvifDevices().front().path, "/first");
    EXPECT_THAT(search.getHosts(), testing::UnorderedElementsAre("10.9.0.2", "10.9.0.3"));
}

TEST_F(CameraSearchTest, KeepsNoMoreThanANetworkHolds) {
    std::vector<std::string> addresses;
    for (int i = 0; i < 1000; ++i)
        addresses.push_back("http://10.1." + std::to_string(i / 250) + '.' + std::to_string(i % 250) + "/x");
    const Crowd crowd(addresses);
    CameraSearch search("");
    ASSERT_TRUE(waitUntil([&] { return search.getHosts().size() >= 300; }));
    std::this_thread::sleep_for(50ms);
    EXPECT_EQ(search.getHosts().size(), 300U);
}

TEST_F(CameraSearchTest, EndsAtOnce) {
    for (const auto time : {0ms, 20ms, 300ms}) {
        auto search = std::make_unique<CameraSearch>("10.9.0.1");
        std::this_thread::sleep_for(time);
        const auto start = Clock::now();
        search.reset();
        EXPECT_LT(Clock::now() - start, 2s) << "it listens for eight";
    }
}

// Streams

class StreamSearchTest : public testing::Test {
protected:
    static IpCameraInfo source(int id, int port, const std::string& url = "/live") {
        IpCameraInfo info;
        info.id = id;
        info.protocol = "http://";
        info.port = port;
        info.url = url;
        return info;
    }

    const LocalNetwork m_network;
};

TEST_F(StreamSearchTest, WithoutAnAddressNothingIsTried) {
    const Listener here("127.0.0.1", 8000);
    StreamSearchRequest request;
    request.sources = {source(1, 8000)};
    EXPECT_FALSE(findStream(request, {}).stream);
}

TEST_F(StreamSearchTest, EndsWithASilentCamera) {
    const Listener silent("10.9.0.2", 8000); // takes connections, and says nothing
    StreamSearchRequest request;
    request.cameraIp = "10.9.0.2";
    request.onvifDevices = {{"10.9.0.2", "8000", "/"}};
    for (int i = 0; i < 30; ++i)
        request.sources.push_back(source(i, 8000));
    for (const bool isOnvif : {true, false}) {
        if (!isOnvif)
            request.onvifDevices.clear();
        std::stop_source stop;
        std::jthread stopper([&stop] {
            std::this_thread::sleep_for(300ms);
            stop.request_stop();
        });
        const auto start = Clock::now();
        EXPECT_FALSE(findStream(request, stop.get_token()).stream);
        EXPECT_LT(Clock::now() - start, 5s) << "each of thirty addresses has one";
    }
}

// The way through the router

TEST(PortForwardingTest, TakesAPortThatNobodyHas) {
    const LocalNetwork network;
    UPnPGateway gateway;
    const auto forward = [] { return forwardPort("10.9.0.2", 554, 15s, {}); };
    EXPECT_EQ(forward().port, 10000);
    // This gateway doesn't say whose a port is: it counts as another's.
    const PublicAddress second = forward();
    EXPECT_EQ(second.port, 10001);
    EXPECT_EQ(second.ip, "203.0.113.9");
    gateway.behave({.keepsMappings = false});
    EXPECT_EQ(forward().port, -1);
    gateway.behave({.acceptsMappings = false});
    EXPECT_EQ(forward().port, -1);
}

} // namespace
