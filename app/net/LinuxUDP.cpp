#include "app/net/LinuxUDP.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/FrameFormat.h"

#include <algorithm>
#include <arpa/inet.h>
#include <array>
#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <fstream>
#include <ifaddrs.h>
#include <iterator>
#include <net/if.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>
#include <utility>
#include <vector>

namespace {

constexpr std::uint16_t PORT = 6161;
constexpr std::size_t HEADER_SIZE = 8;
constexpr std::size_t SHORTEST_FRAME = 10; // what is shorter holds no JSON text
constexpr std::size_t RECEIVE_SIZE = 4096;

constexpr int OPEN_PAUSE = 1000;    // milliseconds
constexpr int RECEIVE_PAUSE = 5000; // milliseconds

/// To the standard output at once, as people watch it while they add a device.
void print(const char* line) {
    std::puts(line);
    std::fflush(stdout);
}

bool enable(int socket, int option) {
    const int on = 1;
    return setsockopt(socket, SOL_SOCKET, option, &on, sizeof on) == 0;
}

template <class Address>
bool bindTo(int socket, const Address& address) {
    return bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

template <class Address>
bool sendFrame(int socket, const std::string& frame, const Address& address) {
    return sendto(socket, frame.data(), frame.size(), MSG_NOSIGNAL, reinterpret_cast<const sockaddr*>(&address),
                  sizeof address) >= 0;
}

std::string buildLanFrame(int command, int type, FrameEncryption encryption, const std::string& body) {
    std::string frame = {static_cast<char>(FRAME_START_BYTE), static_cast<char>(encryption), static_cast<char>(command),
                         static_cast<char>(type)};
    return frame + int32ToBigEndian(static_cast<int>(body.size())) + body;
}

std::string addressText(const sockaddr_storage& address) {
    char text[INET6_ADDRSTRLEN] = {};
    if (address.ss_family == AF_INET6)
        inet_ntop(AF_INET6, &reinterpret_cast<const sockaddr_in6&>(address).sin6_addr, text, sizeof text);
    else
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in&>(address).sin_addr, text, sizeof text);
    return text;
}

/// The group of all nodes on each of the first two networks that this machine is in.
std::vector<sockaddr_in6> findGroups() {
    constexpr std::size_t MOST = 2;
    std::vector<sockaddr_in6> groups;
    ifaddrs* interfaces = nullptr;
    if (getifaddrs(&interfaces) != 0)
        return groups;
    for (const ifaddrs* each = interfaces; each && groups.size() < MOST; each = each->ifa_next) {
        constexpr unsigned WANTED = IFF_UP | IFF_MULTICAST;
        if (!each->ifa_addr || each->ifa_addr->sa_family != AF_INET6 || (each->ifa_flags & WANTED) != WANTED)
            continue;
        const auto& own = reinterpret_cast<const sockaddr_in6&>(*each->ifa_addr);
        if (!IN6_IS_ADDR_LINKLOCAL(&own.sin6_addr))
            continue;
        sockaddr_in6 group = {};
        group.sin6_family = AF_INET6;
        group.sin6_port = htons(PORT);
        group.sin6_scope_id = own.sin6_scope_id;
        inet_pton(AF_INET6, "ff02::1", &group.sin6_addr);
        groups.push_back(group);
    }
    freeifaddrs(interfaces);
    return groups;
}

} // namespace

struct LinuxUDP::Sockets {
    Sockets() = default;
    Sockets(const Sockets&) = delete;
    Sockets& operator=(const Sockets&) = delete;
    ~Sockets() {
        if (receiver >= 0)
            close(receiver);
        if (sender >= 0)
            close(sender);
    }

    bool openIPv4();
    bool openIPv6();

    int receiver = -1; // sends too, over IPv4
    int sender = -1;   // IPv6 only
    std::vector<sockaddr_in6> groups;
};

bool LinuxUDP::Sockets::openIPv4() {
    receiver = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, IPPROTO_UDP);
    print("socket end");
    sockaddr_in any = {};
    any.sin_family = AF_INET;
    any.sin_port = htons(PORT);
    return receiver >= 0 && enable(receiver, SO_BROADCAST) && enable(receiver, SO_REUSEADDR) && bindTo(receiver, any);
}

bool LinuxUDP::Sockets::openIPv6() {
    groups = findGroups();
    if (groups.empty())
        return false;
    receiver = socket(AF_INET6, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, IPPROTO_UDP);
    print("socket end");
    // Only what is sent to the group arrives, not what anyone on the internet sends to this machine.
    if (receiver < 0 || !enable(receiver, SO_REUSEADDR) || !bindTo(receiver, groups.front()))
        return false;
    print("Joining IPv6 multicast group...");
    const ipv6_mreq membership = {groups.front().sin6_addr, groups.front().sin6_scope_id};
    setsockopt(receiver, IPPROTO_IPV6, IPV6_JOIN_GROUP, &membership, sizeof membership);

    sender = socket(AF_INET6, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, IPPROTO_UDP);
    const int hops = 10;
    if (setsockopt(sender, IPPROTO_IPV6, IPV6_MULTICAST_HOPS, &hops, sizeof hops) != 0)
        std::fputs("setsockopt:\n", stderr);
    return sender >= 0;
}

LinuxUDP::LinuxUDP(std::string privateKeyPath, FrameHandler onFrame)
    : m_privateKeyPath(std::move(privateKeyPath)),
      m_onFrame(std::move(onFrame)) {}

LinuxUDP::~LinuxUDP() {
    stop();
}

void LinuxUDP::start() {
    m_running = true;
    m_thread = std::thread([this] { runReceiving(); });
}

void LinuxUDP::stop() {
    m_running = false;
    m_wake.set();
    if (m_thread.joinable())
        m_thread.join();
}

void LinuxUDP::useIPv6(bool ipv6) {
    {
        const std::lock_guard lock(m_mutex);
        if (m_ipv6 == ipv6)
            return;
        m_ipv6 = ipv6;
    }
    closeSockets();
}

void LinuxUDP::closeSockets() {
    const std::lock_guard lock(m_mutex);
    m_sockets = nullptr;
    m_wake.set();
}

std::shared_ptr<const LinuxUDP::Sockets> LinuxUDP::getSockets() const {
    const std::lock_guard lock(m_mutex);
    return m_sockets;
}

std::shared_ptr<const LinuxUDP::Sockets> LinuxUDP::openSockets() {
    const std::lock_guard lock(m_mutex);
    auto sockets = std::make_shared<Sockets>();
    if (m_ipv6 ? sockets->openIPv6() : sockets->openIPv4())
        m_sockets = std::move(sockets);
    return m_sockets;
}

// ---- Receive thread

void LinuxUDP::runReceiving() {
    while (true) {
        // Before the looks at what it tells of, or a call in between would be missed.
        m_wake.clear();
        if (!m_running)
            return;
        std::shared_ptr<const Sockets> sockets = getSockets();
        if (!sockets)
            sockets = openSockets();
        if (!sockets)
            m_wake.wait(OPEN_PAUSE);
        else if (m_wake.waitFor(sockets->receiver, POLLIN, RECEIVE_PAUSE))
            receive(*sockets);
    }
}

void LinuxUDP::receive(const Sockets& sockets) {
    std::array<char, RECEIVE_SIZE> buffer;
    sockaddr_storage sender = {};
    socklen_t length = sizeof sender;
    const ssize_t count =
        recvfrom(sockets.receiver, buffer.data(), buffer.size(), 0, reinterpret_cast<sockaddr*>(&sender), &length);
    if (count >= 0)
        takeFrames({buffer.data(), static_cast<std::size_t>(count)}, addressText(sender));
    else if (errno != EAGAIN && errno != EINTR)
        closeSockets();
}

void LinuxUDP::takeFrames(std::string_view datagram, const std::string& sender) const {
    while (datagram.size() >= SHORTEST_FRAME && static_cast<std::uint8_t>(datagram[0]) == FRAME_START_BYTE) {
        const std::size_t length = readFrameInt(datagram, 4);
        if (length > datagram.size() - HEADER_SIZE)
            return;
        Frame frame;
        frame.encryption = static_cast<FrameEncryption>(datagram[1]);
        frame.command = static_cast<std::uint8_t>(datagram[2]);
        frame.type = static_cast<std::uint8_t>(datagram[3]);
        frame.body = datagram.substr(HEADER_SIZE, length);
        frame.sender = sender;
        if (frame.encryption == FRAME_RSA) {
            std::ifstream file(m_privateKeyPath, std::ios::binary);
            const std::string key(std::istreambuf_iterator<char>(file), {});
            frame.body = DecodeRSA(key, frame.body, 128);
        }
        m_onFrame(frame);
        datagram.remove_prefix(HEADER_SIZE + length);
    }
}

// ---- Sending

bool LinuxUDP::sendToGroup(int command, int type, FrameEncryption encryption, const std::string& body) {
    return sendTo(command, type, encryption, body, "255.255.255.255");
}

bool LinuxUDP::sendTo(int command, int type, FrameEncryption encryption, const std::string& body,
                      const std::string& address) {
    const std::shared_ptr<const Sockets> sockets = getSockets();
    if (!sockets)
        return false;
    const std::string frame = buildLanFrame(command, type, encryption, body);

    bool sent = false;
    if (sockets->sender >= 0) {
        sent = std::any_of(sockets->groups.begin(), sockets->groups.end(),
                           [&](const sockaddr_in6& group) { return sendFrame(sockets->sender, frame, group); });
    } else {
        sockaddr_in target = {};
        target.sin_family = AF_INET;
        target.sin_port = htons(PORT);
        sent =
            inet_pton(AF_INET, address.c_str(), &target.sin_addr) == 1 && sendFrame(sockets->receiver, frame, target);
    }
    // Once: some frames go out every second.
    if (m_canSend.exchange(sent) && !sent)
        std::perror("send error");
    return sent;
}
