#include "app/net/account/LanDevices.h"

#include "engine/platform/Clock.h"

#include <algorithm>
#include <chrono>
#include <mutex>
#include <utility>

namespace {

constexpr std::int64_t FRESH_TIME = 7000; // milliseconds
constexpr std::int64_t REMEMBER_TIME = 20'000;

std::int64_t nowInMilliseconds() {
    const auto now = engine::Clock::getInstance().steadyNow().time_since_epoch();
    return std::chrono::floor<std::chrono::milliseconds>(now).count();
}

bool isCamera(const LanDevice& device) {
    return device.kind == LanDevice::CAMERA_IN_MODE_3 || device.kind == LanDevice::BELL_CAMERA;
}

template <class Predicate>
LanDevice findFirst(const std::vector<LanDevice>& devices, const Predicate& matches) {
    const auto device = std::find_if(devices.begin(), devices.end(), matches);
    return device == devices.end() ? LanDevice() : *device;
}

} // namespace

void LanDevices::addOrUpdateLanDevice(LanDevice device) {
    device.lastSeen = nowInMilliseconds();
    device.fresh = true;

    const std::lock_guard lock(m_lock);
    const auto known = std::find_if(m_devices.begin(), m_devices.end(), [&](const LanDevice& each) {
        return device.serialNumber.empty() ? each.address == device.address : each.serialNumber == device.serialNumber;
    });
    const bool isNew = known == m_devices.end();
    if (isNew || (known->associated && !device.associated)) {
        m_added = true;
        m_changed = true;
    }
    if (isNew) {
        m_devices.push_back(std::move(device));
    } else {
        device.address = std::move(known->address);
        *known = std::move(device);
    }
}

void LanDevices::expireLanDevices() {
    const std::int64_t now = nowInMilliseconds();
    const std::lock_guard lock(m_lock);
    const auto gone = std::remove_if(m_devices.begin(), m_devices.end(), [now](LanDevice& device) {
        const std::int64_t silence = now - device.lastSeen;
        if (device.fresh) {
            device.fresh = silence <= FRESH_TIME;
            return false;
        }
        return silence > REMEMBER_TIME;
    });
    if (gone != m_devices.end())
        m_changed = true;
    m_devices.erase(gone, m_devices.end());
}

void LanDevices::clearLanDevices() {
    const std::lock_guard lock(m_lock);
    m_devices.clear();
    m_added = false;
    m_changed = false;
}

std::vector<LanDevice> LanDevices::getLanDeviceList() const {
    const std::lock_guard lock(m_lock);
    return m_devices;
}

LanDevice LanDevices::getLanDevice(const std::string& address) const {
    const std::lock_guard lock(m_lock);
    return findFirst(m_devices, [&](const LanDevice& each) { return each.address == address; });
}

LanDevice LanDevices::getLanDeviceBySerial(const std::string& serial) const {
    const std::lock_guard lock(m_lock);
    return findFirst(m_devices, [&](const LanDevice& each) { return each.serialNumber == serial; });
}

bool LanDevices::hasPendingLanDevice() const {
    const std::lock_guard lock(m_lock);
    return std::any_of(m_devices.begin(), m_devices.end(),
                       [](const LanDevice& device) { return isCamera(device) && device.fresh && !device.associated; });
}
