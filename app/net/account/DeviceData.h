#pragma once

#include "app/net/CameraData.h"
#include "app/net/HubData.h"
#include "app/net/account/AccountRecords.h"
#include "app/net/account/RecordList.h"

#include <atomic>
#include <string>
#include <vector>

namespace Json {
class Value;
}

/// The account's cameras and hubs, and this phone as one of them. The main thread writes, any thread may read.
class DeviceData {
public:
    using CameraRecord = ::CameraRecord;
    using HubRecord = ::HubRecord;

    // ---- Cameras

    /// Anything but an array changes nothing; likewise for hubs.
    void parseCameras(const Json::Value& cameras);
    void parseCameraList(const std::string& reply);
    void upsertCamera(const Json::Value& camera);
    void removeCamera(int id) { m_cameras.remove(id); }

    std::vector<CameraRecord> getCameraList() const { return m_cameras.getAll(); }
    /// A record with id 0 when there is none, as by serial number.
    CameraRecord getCameraById(int id) const;
    CameraRecord findCameraBySerial(const std::string& serial) const;
    /// By the address that a camera has in its own network.
    bool hasCameraAtAddress(const std::string& address) const;
    bool isCameraAddrIdFree(int addrId) const;
    /// Not 0 when the service has another version for that type of camera: see `compareFirmwareVersions`. Main thread.
    int isFirmwareUpdateAvailable(const std::string& version, const std::string& cameraType) const;

    /// True when there was one: see `cameraPictureName`.
    static bool removeCameraPicture(unsigned cameraId, unsigned addrId);

    // ---- Hubs

    void parseHubs(const Json::Value& hubs);
    void parseHubList(const std::string& reply);
    void upsertHub(const Json::Value& hub);
    void removeHub(int id) { m_hubs.remove(id); }

    std::vector<HubRecord> getHubList() const { return m_hubs.getAll(); }
    /// A record with id -1 when there is none.
    HubRecord getHubById(int id) const;

    /// Cameras or hubs have changed since the home page last showed them. Main thread.
    bool getDeviceListChanged() const { return m_deviceListChanged; }
    void setDeviceListChanged(bool changed) { m_deviceListChanged = changed; }

    // ---- This phone as a camera or hub

    CameraData* getCameraData() { return &m_cameraData; }
    HubData* getHubData() { return &m_hubData; }
    CameraRecord getOwnCamera() const { return m_cameraData.getRecord(); }
    /// From a text that holds a "cameraInfo" or "hubInfo" object.
    void setOwnCameraInfo(const std::string& text) { m_cameraData.parseCameraInfo(text); }
    void setOwnHubInfo(const std::string& text) { m_hubData.parseHubInfo(text); }

    /// The id by which viewers reach this phone directly; 0 before the rendezvous server has given one.
    unsigned getPeerId() const { return m_peerId; }
    void setPeerId(unsigned id) { m_peerId = id; }

protected:
    void clearDevices();

private:
    RecordList<CameraRecord> m_cameras;
    RecordList<HubRecord> m_hubs;
    bool m_deviceListChanged = false;

    CameraData m_cameraData;
    HubData m_hubData;
    std::atomic<unsigned> m_peerId = 0;
};
