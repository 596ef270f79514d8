#include "app/net/account/DeviceData.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/account/FirmwareVersion.h"

namespace {

auto hasSetting(CameraSetting<std::string> CameraParameters::*setting, const std::string& text) {
    return [setting, &text](const CameraRecord& camera) {
        const CameraSetting<std::string>& value = camera.parameters.*setting;
        return value.isKnown() && value.get() == text;
    };
}

HubRecord readPushedHub(const MYJson::Value& hub) {
    HubRecord record = readHubRecord(hub);
    if (record.id == 0)
        record.id = jsonInt(hub, "hubId");
    return record;
}

} // namespace

// ---- Cameras

void DeviceData::parseCameras(const MYJson::Value& cameras) {
    if (cameras.isArray())
        m_cameras.replace(readRecords(cameras, readCameraRecord));
}

void DeviceData::parseCameraList(const std::string& reply) {
    parseCameras(jsonMember(stringToJson(reply), "list"));
}

void DeviceData::upsertCamera(const MYJson::Value& camera) {
    if (camera.isObject())
        m_cameras.upsert(readCameraRecord(camera));
}

CameraRecord DeviceData::getCameraById(int id) const {
    return m_cameras.find([id](const CameraRecord& camera) { return camera.id == id; });
}

CameraRecord DeviceData::findCameraBySerial(const std::string& serial) const {
    return m_cameras.find(hasSetting(&CameraParameters::serialNumber, serial));
}

bool DeviceData::hasCameraAtAddress(const std::string& address) const {
    return m_cameras.contains(hasSetting(&CameraParameters::localAddress, address));
}

bool DeviceData::isCameraAddrIdFree(int addrId) const {
    return !m_cameras.contains([addrId](const CameraRecord& camera) { return camera.addrId == addrId; });
}

int DeviceData::isFirmwareUpdateAvailable(const std::string& version, const std::string& cameraType) const {
    const std::string newest = jsonText(FirmwareVersionTable, cameraType.c_str());
    return newest.empty() || version.empty() ? 0 : compareFirmwareVersions(newest, version);
}

bool DeviceData::removeCameraPicture(unsigned cameraId, unsigned addrId) {
    return removeFile((WritablePath + cameraPictureName(cameraId, addrId)).c_str());
}

// ---- Hubs

void DeviceData::parseHubs(const MYJson::Value& hubs) {
    if (hubs.isArray())
        m_hubs.replace(readRecords(hubs, readHubRecord));
}

void DeviceData::parseHubList(const std::string& reply) {
    parseHubs(jsonMember(stringToJson(reply), "list"));
}

void DeviceData::upsertHub(const MYJson::Value& hub) {
    if (!hub.isObject())
        return;
    const HubRecord record = readPushedHub(hub);
    if (record.id == m_hubData.getRecord().id) // a viewer may have renamed this device
        m_hubData.updateFromHubJson(jsonToString(hub));
    m_hubs.upsert(record);
}

HubRecord DeviceData::getHubById(int id) const {
    return m_hubs.find([id](const HubRecord& hub) { return hub.id == id; });
}

void DeviceData::clearDevices() {
    m_cameras.clear();
    m_hubs.clear();
    m_deviceListChanged = false;
    m_cameraData.clear();
    m_hubData.clear();
}
