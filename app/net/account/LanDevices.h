#pragma once

#include "app/foundation/LinuxLock.h"

#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

/// A device of the service that has answered in the local network.
struct LanDevice {
    enum Kind { CAMERA = 0, CAMERA_IN_MODE_3 = 1, BELL_CAMERA = 2, APPLE_TV = 3, GOOGLE_TV = 4 };

    std::string address;
    std::string publicKey;
    bool associated = false; // belongs to an account
    std::string serialNumber;
    int kind = CAMERA;
    std::int64_t lastSeen = 0; // milliseconds of the steady clock
    bool fresh = false;        // heard in the last 7 seconds
};

/// The devices that were heard in the local network in the last 20 seconds. Any thread.
class LanDevices {
public:
    using LanDevice = ::LanDevice;

    /// Notes that the device was heard just now. It is known by its serial number; without one, by its address.
    void addOrUpdateLanDevice(LanDevice device);

    std::vector<LanDevice> getLanDeviceList() const;
    /// An empty record when there is none, as by serial number.
    LanDevice getLanDevice(const std::string& address) const;
    LanDevice getLanDeviceBySerial(const std::string& serial) const;
    /// Whether a camera waits for being added.
    bool hasPendingLanDevice() const;

    // For the screens, which clear them.

    /// A device is new, or has left its account.
    bool getLanDeviceAdded() const { return m_added; }
    void setLanDeviceAdded(bool added) { m_added = added; }
    /// That, or a device has gone.
    bool getLanListChanged() const { return m_changed; }
    void setLanListChanged(bool changed) { m_changed = changed; }

protected:
    /// Forgets devices that have been silent for long. To be called every second.
    void expireLanDevices();
    void clearLanDevices();

private:
    mutable LinuxLock m_lock;
    std::vector<LanDevice> m_devices; // guarded by m_lock
    std::atomic<bool> m_added = false;
    std::atomic<bool> m_changed = false;
};
