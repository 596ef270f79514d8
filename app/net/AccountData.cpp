#include "app/net/AccountData.h"

#include "app/foundation/FileSystem.h"
#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/SGTime.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/P2PClient.h"
#include "app/net/SecurityData.h"
#include "app/net/ServerChangeMgr.h"
#include "app/net/account/FirmwareVersion.h"
#include "app/net/account/ServerRequests.h"
#include "app/net/account/SignInReply.h"
#include "app/net/account/StoredPassword.h"
#include "engine/core/Director.h"
#include "engine/core/Log.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/UserDefault.h"

#include <mutex>
#include <utility>

using engine::UserDefault;

namespace {

constexpr int VERSION_CODE = 1'000'000;

// Requests
constexpr int FIRMWARE_VERSIONS = 8;
constexpr int CAMERA_EDIT = 34;
constexpr int CAMERA_LIST = 36;
constexpr int SCHEDULE_LIST = 102;
constexpr int SUBSCRIPTION_LIST = 131;
constexpr int CONST_PLAN_LIST = 179;

auto hasId(int id) {
    return [id](const auto& record) { return record.id == id; };
}

auto hasCameraId(int id) {
    return [id](const auto& record) { return record.cameraId == id; };
}

/// Whether the camera's parameters have that text.
auto hasParameter(const char* name, const std::string& text) {
    return [name, &text](const CameraRecord& camera) {
        const MYJson::Value parameters = stringToJson(camera.parameters);
        const MYJson::Value& value = jsonMember(parameters, name);
        return !value.isNull() && jsonText(value) == text;
    };
}

bool recordsContinuously(const CameraRecord& camera) {
    return jsonInt(stringToJson(camera.parameters), "recording_type") == 1;
}

HubRecord readPushedHub(const MYJson::Value& hub) {
    HubRecord record = readHubRecord(hub);
    if (record.id == 0)
        record.id = jsonInt(hub, "hubId");
    return record;
}

std::string userAuthKeyName(int accountId, int userId) {
    return int32ToString(accountId) + '-' + int32ToString(userId);
}

/// The settings name the last three versions that were installed, the newest first; servers ask for them.
void noteVersion() {
    UserDefault* settings = UserDefault::getInstance();
    if (settings->getString("VERSION") != APP_VERSION)
        settings->setString("VERSION", APP_VERSION);
    if (settings->getInt("VERSIONCODE") != VERSION_CODE)
        settings->setInt("VERSIONCODE", VERSION_CODE);
    if (settings->getInt("version_0") != VERSION_CODE) {
        settings->setInt("version_2", settings->getInt("version_1"));
        settings->setInt("version_1", settings->getInt("version_0"));
        settings->setInt("version_0", VERSION_CODE);
    }
}

} // namespace

// ---- Creation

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
    m_aesKey.set(FrameKey);
}

AccountData::~AccountData() = default;

void AccountData::setUp() {
    engine::Director::getInstance()->getScheduler()->schedule([this](float dt) { update(dt); }, this, 0.1f, false,
                                                              "updateData");
    noteVersion();
    m_username = UserDefault::getInstance()->getString("Username");
    m_password = openPassword(UserDefault::getInstance()->getString("Password"));
    m_securityData = std::make_unique<SecurityData>();
    m_securityData->startListening();
}

// ---- Session

void AccountData::parseLoginReply(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    if (!reply.isObject())
        return;
    takeSignInReply(reply, *this);

    if (m_cloudPlans.getAll().empty())
        m_cloudPlans.request();
    requestFromServer(SCHEDULE_LIST);
    requestFromServer(FIRMWARE_VERSIONS);
    requestModeLists();
}

void AccountData::clearSession() {
    m_pendingSerial.clear();
    m_loginUserId = 0;
    m_accountId = 0;
    m_userId = -1;
    m_accountName.clear();
    m_secondClock = 0;

    m_aesKey.set("");
    m_noLivePage = true;
    m_token.set("");
    m_alarmShown = false;
    m_mode = 0;
    m_securityData->reset();

    m_streamKey.set("");
    m_ftpPassword.set("");
    m_username.clear();
    m_socketId.set("");
    m_lanSetup.cameraId = 0;
    m_lanSetup.cameraAddrId = 0;
    m_lanSetup.devices.clear();

    UserDefault* settings = UserDefault::getInstance();
    settings->setInt("Mode", 0);
    settings->setString("Token", "");
    settings->setInt("UserId", 0);
    settings->setString("AppserverIp", "");
    settings->setInt("AppserverPort", 0);
    settings->flush();

    m_cameras.clear();
    m_hubs.clear();
    m_subscriptions.clear();
    m_schedules.clear();
    m_cloudPlans.clear();
}

void AccountData::saveCredentials(const std::string& username, const std::string& password) {
    UserDefault* settings = UserDefault::getInstance();
    settings->setString("Username", username);
    settings->setString("Password", sealPassword(password));
    m_username = username;
    m_password = password;
    settings->flush();
}

void AccountData::setMode(int mode) {
    m_mode = mode;
    if (P2PClient* client = LinuxNetMgr::getInstance()->getPeerClient()) {
        if (mode == 0)
            client->signOff();
        else
            client->setCameraMode(mode == CAMERA_MODE);
    }
    requestModeLists();
}

void AccountData::requestModeLists() {
    if (m_mode == VIEWER_MODE) {
        requestFromServer(CONST_PLAN_LIST);
    } else if (m_mode == CAMERA_MODE) {
        requestFromServer(SUBSCRIPTION_LIST);
        requestFromServer(CAMERA_LIST);
    }
}

void AccountData::saveUserAuthKey(int userId, const std::string& key) {
    UserDefault::getInstance()->setString(userAuthKeyName(m_accountId, userId).c_str(), key);
    UserDefault::getInstance()->flush();
}

std::string AccountData::loadUserAuthKey(int userId) const {
    return UserDefault::getInstance()->getString(userAuthKeyName(m_accountId, userId).c_str());
}

// ---- Cameras

void AccountData::parseCameras(const MYJson::Value& cameras) {
    if (cameras.isArray())
        m_cameras.replace(readRecords(cameras, readCameraRecord));
}

void AccountData::parseCameraList(const std::string& reply) {
    parseCameras(jsonMember(stringToJson(reply), "list"));
}

void AccountData::upsertCamera(const MYJson::Value& camera) {
    if (camera.isObject())
        m_cameras.upsert(readCameraRecord(camera));
}

void AccountData::removeCamera(int id) {
    m_cameras.remove(id);
}

AccountData::CameraRecord AccountData::getCameraById(int id) const {
    return m_cameras.find(hasId(id));
}

AccountData::CameraRecord AccountData::findCameraBySerial(const std::string& serial) const {
    return m_cameras.find(hasParameter("serial_number", serial));
}

bool AccountData::hasCameraAtAddress(const std::string& address) const {
    return m_cameras.contains(hasParameter("cameraIP", address));
}

bool AccountData::isCameraAddrIdFree(int addrId) const {
    return !m_cameras.contains([addrId](const CameraRecord& camera) { return camera.addrId == addrId; });
}

bool AccountData::isCloudRecordingEnabled(int cameraId) const {
    const Subscription subscription = getSubscriptionByCameraId(cameraId);
    if (subscription.id >= 1)
        return subscription.continuous;

    const CameraRecord own = getOwnCamera();
    if (own.id != cameraId)
        return recordsContinuously(getCameraById(cameraId));
    const bool enabled = recordsContinuously(own);
    engine::log("iCameraId:%d recording_type %d", cameraId, enabled ? 1 : 0);
    return enabled;
}

int AccountData::isFirmwareUpdateAvailable(const std::string& version, const std::string& cameraType) const {
    const std::string newest = jsonText(FirmwareVersionTable, cameraType.c_str());
    return newest.empty() || version.empty() ? 0 : compareFirmwareVersions(newest, version);
}

bool AccountData::removeCameraPicture(unsigned cameraId, unsigned addrId) {
    return removeFile((WritablePath + cameraPictureName(cameraId, addrId)).c_str());
}

// ---- Hubs

void AccountData::parseHubs(const MYJson::Value& hubs) {
    if (hubs.isArray())
        m_hubs.replace(readRecords(hubs, readHubRecord));
}

void AccountData::parseHubList(const std::string& reply) {
    parseHubs(jsonMember(stringToJson(reply), "list"));
}

void AccountData::upsertHub(const MYJson::Value& hub) {
    if (hub.isObject())
        m_hubs.upsert(readPushedHub(hub));
}

void AccountData::removeHub(int id) {
    m_hubs.remove(id);
}

AccountData::HubRecord AccountData::getHubById(int id) const {
    return m_hubs.find(hasId(id));
}

// ---- This phone as a camera

void AccountData::setSnapshotData(const char* bytes, unsigned length, int width, int height) {
    const std::lock_guard lock(m_snapshotLock);
    m_snapshot = {std::string(bytes, length), width, height};
}

std::string AccountData::getSnapshotData(int& width, int& height) const {
    const std::lock_guard lock(m_snapshotLock);
    width = m_snapshot.width;
    height = m_snapshot.height;
    return m_snapshot.bytes;
}

// ---- Cloud storage

void AccountData::parseCloudPlans(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    const MYJson::Value& plans = jsonMember(reply, "list");
    if (jsonInt(reply, "status") == 1 && !plans.empty())
        m_cloudPlans.take(plans);
}

AccountData::Subscription AccountData::makeSubscription(const MYJson::Value& subscription) {
    const std::string plan = jsonText(subscription, "plan");
    if (jsonInt(subscription, "camera_id") == getOwnCamera().id)
        m_cameraData.setDriveFlag(plan == "brindlemar_camera_googledrive");
    return readSubscription(subscription, m_cloudPlans.find(plan));
}

void AccountData::parseSubscriptions(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    m_billingCycle = jsonText(reply, "billingCycle");
    m_subscriptions.replace(
        readRecords(jsonMember(reply, "list"), [this](const MYJson::Value& each) { return makeSubscription(each); }));
}

void AccountData::upsertSubscription(const MYJson::Value& subscription) {
    if (subscription.isObject())
        m_subscriptions.upsert(makeSubscription(subscription));
}

AccountData::Subscription AccountData::getSubscriptionByCameraId(int cameraId) const {
    return m_subscriptions.find(hasCameraId(cameraId));
}

AccountData::Subscription AccountData::getSubscriptionById(int id) const {
    return m_subscriptions.find(hasId(id));
}

bool AccountData::hasSubscriptionForCamera(int cameraId) const {
    return m_subscriptions.contains(hasCameraId(cameraId));
}

int AccountData::countGroupedSubscriptions() const {
    int count = 0;
    for (const Subscription& subscription : m_subscriptions.getAll())
        count += subscription.groupId.empty() ? 0 : 1;
    return count;
}

bool AccountData::isGroupLetterUsed(const std::string& letter) const {
    return m_subscriptions.contains([&](const Subscription& each) { return each.groupId == letter; });
}

std::string AccountData::nextFreeGroupLetter() const {
    for (const char* letter : {"A", "B", "C", "D"})
        if (!isGroupLetterUsed(letter))
            return letter;
    return {};
}

void AccountData::parseConstPlans(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    const MYJson::Value& plans = jsonMember(reply, "info");
    if (plans.isArray())
        m_constPlans.replace(readRecords(plans, readConstPlan));
}

void AccountData::addConstPlan(const MYJson::Value& plan) {
    if (!plan.isObject())
        return;
    ConstPlan record = readConstPlan(plan);
    if (!m_constPlans.contains([&](const ConstPlan& each) { return each.did == record.did; }))
        m_constPlans.add(std::move(record));
}

AccountData::ConstPlan AccountData::getConstPlanByDid(const std::string& did) const {
    return m_constPlans.find([&](const ConstPlan& each) { return each.did == did; });
}

void AccountData::parseRegions(const MYJson::Value& regions) {
    if (!regions.isArray())
        return;
    m_regions = readRecords(regions, [](const MYJson::Value& each) {
        return Region{jsonText(each, "region"), jsonText(each, "name")};
    });
}

// ---- Schedules

void AccountData::parseSchedules(const std::string& text) {
    const MYJson::Value reply = stringToJson(text);
    const MYJson::Value& schedules = jsonMember(reply, "data");
    if (schedules.isArray() && jsonInt(reply, "status") == 1)
        m_schedules.replace(readRecords(schedules, readSchedule));
}

void AccountData::upsertSchedule(const MYJson::Value& schedule) {
    if (!jsonMember(schedule, "schedule_mask").isNull())
        m_schedules.upsert(readSchedule(schedule));
}

void AccountData::removeSchedule(int id) {
    m_schedules.remove(id);
}

AccountData::Schedule AccountData::getScheduleById(int id) const {
    return m_schedules.find(hasId(id));
}

bool AccountData::hasSchedule(int cameraId) const {
    return m_schedules.contains(hasCameraId(cameraId));
}

bool AccountData::isInSchedule(int cameraId) const {
    if (!hasSchedule(cameraId))
        return true;
    const std::unique_ptr<SGTime> now = SGTime::create();
    return m_schedules.contains([&](const Schedule& each) { return each.cameraId == cameraId && each.covers(*now); });
}

// ---- Clocks

void AccountData::setTimeout(const std::string& name, std::function<void()> function, float seconds) {
    m_timeouts.set(name, std::move(function), seconds);
}

void AccountData::update(float dt) {
    m_secondClock += dt;
    if (m_secondClock > 1) {
        m_secondClock -= 1;
        m_lanSetup.devices.expire();
        sendPendingVideoLevel();
    }
    LinuxNetMgr::getInstance()->update(dt);
    m_timeouts.update(dt);
}

void AccountData::sendPendingVideoLevel() {
    if (m_pendingSerial.empty())
        return;
    const CameraRecord record = findCameraBySerial(m_pendingSerial);
    MYJson::Value parameters = stringToObject(record.parameters);
    if (parameters["e2ee_storage"].isNull() || parameters.isMember("video_bandwidth"))
        return;

    parameters["video_level"] = m_pendingVideoLevel;
    MYJson::Value camera = stringToObject(record.json);
    camera["cameraId"] = record.id;
    camera["parameters"] = jsonToString(parameters);
    ServerChangeMgr::getInstance()->sendFrame(CAMERA_EDIT, FRAME_REQUEST, jsonToString(camera), FRAME_PLAIN,
                                              record.addrId);
    m_pendingSerial.clear();
    m_pendingVideoLevel = -1;
}
