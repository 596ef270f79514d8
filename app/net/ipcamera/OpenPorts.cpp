#include "app/net/ipcamera/OpenPorts.h"

#include "app/net/WakeEvent.h"

#include <algorithm>
#include <cerrno>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace std::chrono;

namespace {

class Attempts {
public:
    ~Attempts() {
        for (const pollfd& entry : m_entries)
            if (entry.fd >= 0)
                close(entry.fd);
    }

    /// True when the connection stands already.
    bool begin(const PeerAddress& target) {
        const int descriptor = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (descriptor < 0)
            return false;
        sockaddr_in address = {};
        address.sin_family = AF_INET;
        address.sin_port = htons(target.port);
        address.sin_addr.s_addr = htonl(target.host);
        const bool isConnected = connect(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
        if (isConnected || errno != EINPROGRESS) {
            close(descriptor);
            return isConnected;
        }
        m_entries.push_back({descriptor, POLLOUT, 0});
        m_targets.push_back(target);
        ++m_pending;
        return false;
    }

    bool arePending() const { return m_pending > 0; }

    /// Adds those that have connected meanwhile.
    void wait(milliseconds limit, std::vector<PeerAddress>& connected) {
        if (poll(m_entries.data(), m_entries.size(), static_cast<int>(limit.count())) <= 0)
            return;
        for (std::size_t i = 0; i < m_entries.size(); ++i) {
            pollfd& entry = m_entries[i];
            if (entry.revents == 0)
                continue;
            if (entry.revents == POLLOUT) // without an error
                connected.push_back(m_targets[i]);
            // It would report the same again and again.
            close(entry.fd);
            entry.fd = -1;
            entry.revents = 0;
            --m_pending;
        }
    }

private:
    std::vector<pollfd> m_entries; // -1 for those that have answered
    std::vector<PeerAddress> m_targets;
    std::size_t m_pending = 0;
};

} // namespace

std::vector<PeerAddress> findOpenPorts(const std::vector<PeerAddress>& targets, milliseconds limit,
                                       const WakeEvent& cancel) {
    constexpr milliseconds LONGEST_STEP{100}; // before a cancelled search ends
    std::vector<PeerAddress> open;
    Attempts attempts;
    for (const PeerAddress& target : targets)
        if (attempts.begin(target))
            open.push_back(target);
    const auto end = steady_clock::now() + limit;
    while (attempts.arePending() && !cancel.wait(0)) {
        const auto left = duration_cast<milliseconds>(end - steady_clock::now());
        if (left <= milliseconds(0))
            break;
        attempts.wait(std::min(left, LONGEST_STEP), open);
    }
    return open;
}
