#include "app/net/ipcamera/CameraSearch.h"

#include "app/foundation/StringHelpers.h"
#include "app/net/PeerMessage.h"
#include "app/net/StopEvent.h"
#include "app/net/ipcamera/LanScanner.h"
#include "app/net/ipcamera/OnvifClient.h"

#include <algorithm>

namespace {

constexpr int FIRST_HOST = 2;
constexpr int LAST_HOST = 254;
constexpr int HOSTS_AT_ONCE = 51;

/// More than a network has. Somebody who answers for ever mustn't fill the memory.
constexpr std::size_t MOST_HOSTS = 300;

} // namespace

CameraSearch::CameraSearch(std::string localAddress)
    : m_scanThread(
          [this, address = std::move(localAddress)](const std::stop_token& stop) { scanNetwork(address, stop); }),
      m_onvifThread([this](const std::stop_token& stop) { askForCameras(stop); }) {}

void CameraSearch::resume() {
    const std::lock_guard lock(m_mutex);
    m_isWanted = true;
    m_changed.notify_all();
}

void CameraSearch::pause() {
    const std::lock_guard lock(m_mutex);
    m_isWanted = false;
}

std::vector<std::string> CameraSearch::getHosts() const {
    const std::lock_guard lock(m_mutex);
    return m_hosts;
}

std::vector<OnvifDeviceAddress> CameraSearch::getOnvifDevices() const {
    const std::lock_guard lock(m_mutex);
    return m_onvifDevices;
}

bool CameraSearch::waitUntilWanted(const std::stop_token& stop) {
    std::unique_lock lock(m_mutex);
    return m_changed.wait(lock, stop, [this] { return m_isWanted; }) && !stop.stop_requested();
}

void CameraSearch::scanNetwork(const std::string& localAddress, const std::stop_token& stop) {
    if (parseIPv4(localAddress) == 0)
        return;
    const StopEvent cancel(stop);
    LanScanner scanner;
    scanner.setPrefix(stripLastDotPart(localAddress));
    for (int first = FIRST_HOST; first <= LAST_HOST && waitUntilWanted(stop); first += HOSTS_AT_ONCE) {
        scanner.setRange(first, std::min(first + HOSTS_AT_ONCE, LAST_HOST + 1));
        const std::vector<std::string> found = scanner.scan(cancel);
        const std::lock_guard lock(m_mutex);
        for (const std::string& host : found)
            addHost(host);
    }
}

void CameraSearch::askForCameras(const std::stop_token& stop) {
    const StopEvent cancel(stop);
    const auto keep = [this](const OnvifDeviceAddress& device) {
        const std::lock_guard lock(m_mutex);
        addHost(device.host);
        const bool isKnown = std::any_of(m_onvifDevices.begin(), m_onvifDevices.end(),
                                         [&device](const auto& each) { return each.host == device.host; });
        if (!isKnown && m_onvifDevices.size() < MOST_HOSTS)
            m_onvifDevices.push_back(device);
    };
    while (waitUntilWanted(stop))
        onvifDiscoverDevices(keep, cancel);
}

void CameraSearch::addHost(const std::string& host) {
    if (m_hosts.size() < MOST_HOSTS && std::find(m_hosts.begin(), m_hosts.end(), host) == m_hosts.end())
        m_hosts.push_back(host);
}
