#include "app/net/ipcamera/LanScanner.h"

#include "app/net/ipcamera/OpenPorts.h"

#include <algorithm>

namespace {
constexpr std::uint16_t WEB_PORT = 80;
constexpr std::chrono::milliseconds PATIENCE{400};
} // namespace

std::vector<std::string> LanScanner::scan(const WakeEvent& cancel) {
    std::vector<PeerAddress> candidates;
    for (int last = m_from; last < m_to; ++last)
        if (const std::uint32_t host = parseIPv4(m_prefix + '.' + std::to_string(last)))
            candidates.push_back({host, WEB_PORT});
    for (const PeerAddress& address : findOpenPorts(candidates, PATIENCE, cancel)) {
        const std::string text = formatIPv4(address.host);
        if (std::find(m_found.begin(), m_found.end(), text) == m_found.end())
            m_found.push_back(text);
    }
    return m_found;
}
