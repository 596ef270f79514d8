#include "app/net/AccountData.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/SecurityData.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/SignInReply.h"
#include "app/net/zwave/ZWaveData.h"
#include "engine/core/Director.h"
#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"

#include <utility>

AccountData* AccountData::getInstance() {
    // What the set-up creates asks for the store again.
    static AccountData* instance = nullptr;
    if (!instance) {
        instance = new AccountData;
        instance->setUp();
    }
    return instance;
}

AccountData::AccountData() {
    setAESKey(FrameKey);
}

AccountData::~AccountData() = default;

void AccountData::setUp() {
    engine::Director::getInstance()->getScheduler()->schedule([this](float dt) { update(dt); }, this, 0.1f, false,
                                                              "updateData");
    restoreCredentials();
    m_securityData = std::make_unique<SecurityData>();
    m_securityData->startListening();
}

void AccountData::parseLoginReply(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    if (!reply.isObject())
        return;
    takeSignInReply(reply, *this);

    requestMissingPlans();
    requestAccountLists();
    requestModeLists(getMode());
}

void AccountData::clearSession() {
    SessionData::clearSession();
    clearDevices();
    clearStorage();
    clearLanSetup();
    m_securityData->reset();
    ZWaveData::getInstance()->clear();

    AccountIdText.clear();
    FtpServerHost.clear();
    FtpServerPort = 0;
}

void AccountData::setMode(int mode) {
    SessionData::setMode(mode);
    LinuxNetMgr::getInstance()->followMode(mode);
    requestModeLists(mode);
}

bool AccountData::isCloudRecordingEnabled(int cameraId) const {
    const Subscription subscription = getSubscriptionByCameraId(cameraId);
    if (subscription.id >= 1)
        return subscription.continuous;

    const CameraRecord own = getOwnCamera();
    if (own.id != cameraId)
        return getCameraById(cameraId).parameters.recordsContinuously;
    const bool enabled = own.parameters.recordsContinuously;
    engine::log("iCameraId:%d recording_type %d", cameraId, enabled ? 1 : 0);
    return enabled;
}

void AccountData::setTimeout(const std::string& name, std::function<void()> function, float seconds) {
    m_timeouts.set(name, std::move(function), seconds);
}

void AccountData::update(float dt) {
    m_secondClock += dt;
    if (m_secondClock > 1) {
        m_secondClock -= 1;
        expireLanDevices();
    }
    m_timeouts.update(dt);
}
