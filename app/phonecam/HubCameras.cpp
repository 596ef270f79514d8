#include "app/phonecam/HubCameras.h"

#include "app/media/hub/CameraInput.h"
#include "app/media/hub/EncryptVideoB2Client.h"
#include "app/media/hub/EncryptVideoClient.h"
#include "app/net/AccountData.h"
#include "app/net/LinuxNetMgr.h"

#include <algorithm>

using Place = RecordingTarget::Place;

namespace {

Place findPlace(int cameraId) {
    const Subscription subscription = AccountData::getInstance()->getSubscriptionByCameraId(cameraId);
    return subscription.plan == DRIVE_PLAN ? Place::GOOGLE_DRIVE : Place::CLOUD_STORAGE;
}

} // namespace

HubCameras::HubCameras() = default;

HubCameras::~HubCameras() {
    for (const auto& relay : m_relays)
        relay->stop();
    for (const auto& [cameraId, recorder] : m_recorders)
        recorder->stop();
    if (!m_relays.empty()) // a write that waits for room ends with the connection
        LinuxNetMgr::getInstance()->closeNetConnect();
}

void HubCameras::update(float dt) {
    const bool isConnected = LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED;
    for (const auto& relay : m_relays)
        if (isConnected)
            relay->update(dt);
        else
            relay->stop();
    std::erase_if(m_relays, [](const auto& relay) { return !relay->isRunning() && relay->isFinished(); });

    for (auto& [cameraId, time] : m_motions)
        time -= dt;
    std::erase_if(m_motions, [](const auto& motion) { return motion.second < 0; });
    for (const auto& [cameraId, recorder] : m_recorders)
        if (isMotionDetected(cameraId))
            recorder->setMotionStatus(true);
}

// ---- Recordings

void HubCameras::checkRecorders() {
    AccountData& account = *AccountData::getInstance();
    std::erase_if(m_recorders, [&account](const auto& entry) {
        const auto& [cameraId, recorder] = entry;
        return account.getCameraById(cameraId).id == 0 || findPlace(cameraId) != recorder->getPlace();
    });

    const int hubId = account.getHubData()->getRecord().id;
    for (const CameraRecord& camera : account.getCameraList()) {
        if (!camera.getKind().isReadByHub || camera.hubId != hubId || !hasHubStream(camera) ||
            m_recorders.contains(camera.id))
            continue;
        const Place place = findPlace(camera.id);
        if (!RecordingTarget::isAvailable(place))
            continue;
        auto& recorder = m_recorders[camera.id];
        recorder = std::make_unique<EncryptVideoB2Client>(hubCameraUrl(camera), camera.id, place);
        recorder->start();
    }
}

void HubCameras::setUploadUrl(int sequence, const std::string& uploadUrl, const std::string& token) {
    for (const auto& [cameraId, recorder] : m_recorders)
        recorder->setUploadUrl(sequence, uploadUrl, token);
}

void HubCameras::setMotionDetected(int cameraId) {
    constexpr float MARK_TIME = 3; // seconds
    m_motions[cameraId] = MARK_TIME;
}

bool HubCameras::isRecording(int cameraId) const {
    const auto recorder = m_recorders.find(cameraId);
    return recorder != m_recorders.end() ? recorder->second->isScheduled() : findRelay(cameraId) != nullptr;
}

// ---- Viewers

EncryptVideoClient* HubCameras::findRelay(int cameraId) const {
    const auto isIt = [cameraId](const auto& relay) { return relay->getCameraId() == cameraId && relay->isRunning(); };
    const auto relay = std::ranges::find_if(m_relays, isIt);
    return relay != m_relays.end() ? relay->get() : nullptr;
}

std::optional<int> HubCameras::findViewer(int cameraId) const {
    const EncryptVideoClient* relay = findRelay(cameraId);
    return relay ? std::optional(relay->getViewer()) : std::nullopt;
}

bool HubCameras::startRelay(const CameraRecord& camera, int viewerAddrId) {
    if (EncryptVideoClient* relay = findRelay(camera.id)) {
        relay->setViewerWanted(true);
        return false;
    }
    if (!hasHubStream(camera))
        return false;
    m_relays.push_back(std::make_unique<EncryptVideoClient>(hubCameraUrl(camera), viewerAddrId, camera.id));
    m_relays.back()->start();
    return true;
}

void HubCameras::keepRelay(int cameraId) {
    if (EncryptVideoClient* relay = findRelay(cameraId))
        relay->keepAlive();
}

void HubCameras::stopRelay(int cameraId) {
    if (EncryptVideoClient* relay = findRelay(cameraId))
        relay->setViewerWanted(false);
}
