#pragma once

#include "app/net/ipcamera/Onvif.h"

#include <condition_variable>
#include <mutex>
#include <stop_token>
#include <string>
#include <thread>
#include <vector>

/// Looks for cameras in the local network while it is wanted: asks for those that speak ONVIF again and again, and once
/// tries each address for a web page. Main thread only; the end of the search waits for nothing but its threads.
class CameraSearch {
public:
    /// `localAddress` is this device's own; the search begins with it.
    explicit CameraSearch(std::string localAddress);

    /// Neither forgets anything.
    void resume();
    void pause();

    /// In the order in which they were heard, each once.
    std::vector<std::string> getHosts() const;
    std::vector<OnvifDeviceAddress> getOnvifDevices() const;

private:
    void scanNetwork(const std::string& localAddress, const std::stop_token& stop);
    void askForCameras(const std::stop_token& stop);
    /// False when the search has ended.
    bool waitUntilWanted(const std::stop_token& stop);
    void addHost(const std::string& host);

    mutable std::mutex m_mutex; // guards the next four
    std::condition_variable_any m_changed;
    bool m_isWanted = true;
    std::vector<std::string> m_hosts;
    std::vector<OnvifDeviceAddress> m_onvifDevices;

    // They end before the others go.
    std::jthread m_scanThread;
    std::jthread m_onvifThread;
};
