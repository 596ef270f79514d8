#pragma once

#include "app/net/CameraData.h"
#include "app/net/HubData.h"
#include "app/net/account/AccountRecords.h"
#include "app/net/account/CloudPlans.h"
#include "app/net/account/ConstPlan.h"
#include "app/net/account/LanSetup.h"
#include "app/net/account/NamedTimeouts.h"
#include "app/net/account/RecordList.h"
#include "app/net/account/Schedule.h"
#include "app/net/account/SharedText.h"
#include "app/net/account/Subscription.h"

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Json {
class Value;
}

class SecurityData;

/// What the program knows of the signed-in session and its account. Every screen reads it, and some leave each other
/// values here. It also keeps the connection's clocks going.
///
/// Main thread only, but for the operations that say otherwise.
class AccountData {
public:
    using CameraRecord = ::CameraRecord;
    using HubRecord = ::HubRecord;
    using UserRecord = ::UserRecord;
    using CloudPlan = ::CloudPlan;
    using Subscription = ::Subscription;
    using Schedule = ::Schedule;
    using ConstPlan = ::ConstPlan;
    using LanDevice = ::LanDevice;

    /// A region that recordings can be kept in.
    struct Region {
        std::string code;
        std::string name;
    };

    /// A maker of cameras in the reply to a vendor search.
    struct VendorEntry {
        int index = 0; // in the reply's list
        std::string name;
    };

    /// The first call, on the main thread, restores the credentials of the last run. Never destroyed. Any thread may
    /// ask from then on.
    static AccountData* getInstance();

    // ---- Session

    /// Fills the store from the server's answer to a sign-in and asks for the account's lists. Does nothing with a text
    /// that holds no object.
    void parseLoginReply(const std::string& reply);
    /// Signs out on this side. The user name and the password stay in the settings.
    void clearSession();

    /// Keeps the user name and, encrypted, the password for the next start.
    void saveCredentials(const std::string& username, const std::string& password);

    /// A `DeviceMode`, or 0 for none. Any thread.
    int getMode() const { return m_mode; }
    /// Asks the server for what the mode needs.
    void setMode(int mode);

    // Any thread, as far as the texts and `getUserId` go:

    /// Session token as hexadecimal text. While it is empty, a new connection doesn't sign in again.
    std::string getToken() const { return m_token.get(); }
    void setToken(const std::string& token) { m_token.set(token); }
    /// Key of the frames with encryption 254. Without one they can be neither sent nor read.
    std::string getAESKey() const { return m_aesKey.get(); }
    void setAESKey(const std::string& key) { m_aesKey.set(key); }
    /// Names this session to the server when another connection joins it.
    std::string getSocketId() const { return m_socketId.get(); }
    void setSocketId(const std::string& id) { m_socketId.set(id); }
    /// Key of live and recorded media.
    std::string getStreamKey() const { return m_streamKey.get(); }
    void setStreamKey(const std::string& key) { m_streamKey.set(key); }
    /// Key of the account's recording files.
    std::string getServerKey() const { return m_serverKey.get(); }
    void setServerKey(const std::string& key) { m_serverKey.set(key); }
    std::string getFtpPassword() const { return m_ftpPassword.get(); }
    void setFtpPassword(const std::string& password) { m_ftpPassword.set(password); }
    /// -1 when signed out.
    int getUserId() const { return m_userId; }
    void setUserId(int id) { m_userId = id; }

    /// The same id for screens that compare users; 0 when signed out.
    int getLoginUserId() const { return m_loginUserId; }
    void setLoginUserId(int id) { m_loginUserId = id; }
    const std::string& getUsername() const { return m_username; }
    void setUsername(const std::string& username) { m_username = username; }
    /// In the clear, in memory only.
    const std::string& getPassword() const { return m_password; }
    void setPassword(const std::string& password) { m_password = password; }
    /// Set by a sign-in, cleared by the home page.
    bool getJustSignedIn() const { return m_justSignedIn; }
    void setJustSignedIn(bool signedIn) { m_justSignedIn = signedIn; }

    // ---- Account and user

    /// Any thread.
    int getAccountId() const { return m_accountId; }
    void setAccountId(int id) { m_accountId = id; }
    const std::string& getAccountName() const { return m_accountName; }
    void setAccountName(const std::string& name) { m_accountName = name; }
    const std::string& getAddressLine1() const { return m_addressLine1; }
    void setAddressLine1(const std::string& line) { m_addressLine1 = line; }
    const std::string& getAddressLine2() const { return m_addressLine2; }
    void setAddressLine2(const std::string& line) { m_addressLine2 = line; }
    const std::string& getCountry() const { return m_country; }
    void setCountry(const std::string& country) { m_country = country; }
    const std::string& getState() const { return m_state; }
    void setState(const std::string& state) { m_state = state; }
    const std::string& getPostCode() const { return m_postCode; }
    void setPostCode(const std::string& code) { m_postCode = code; }
    const std::string& getDateCreated() const { return m_dateCreated; }
    void setDateCreated(const std::string& date) { m_dateCreated = date; }
    const std::string& getDateUpdated() const { return m_dateUpdated; }
    void setDateUpdated(const std::string& date) { m_dateUpdated = date; }
    /// Code of the region that the account's recordings are kept in.
    const std::string& getRegion() const { return m_region; }
    void setRegion(const std::string& region) { m_region = region; }
    /// Where recordings go: 1 remote S3, 2 local S3, 3 B2; 0 unknown.
    int getRecordingStorage() const { return m_recordingStorage; }
    void setRecordingStorage(int storage) { m_recordingStorage = storage; }

    const UserRecord& getUserInfo() const { return m_userInfo; }
    void setUserInfo(const UserRecord& user) { m_userInfo = user; }
    void markUserHasPassword() { m_userInfo.hasPassword = true; }
    const std::string& getAuthKey() const { return m_authKey; }
    void setAuthKey(const std::string& key) { m_authKey = key; }

    // Authorisation keys of the account's users outlive the session.
    void saveUserAuthKey(int userId, const std::string& key);
    std::string loadUserAuthKey(int userId) const;

    // ---- Cameras. Any thread may read.

    /// Anything but an array changes nothing; likewise for hubs.
    void parseCameras(const Json::Value& cameras);
    void parseCameraList(const std::string& reply);
    void upsertCamera(const Json::Value& camera);
    void removeCamera(int id);

    std::vector<CameraRecord> getCameraList() const { return m_cameras.getAll(); }
    /// A record with id 0 when there is none, as by serial number.
    CameraRecord getCameraById(int id) const;
    CameraRecord findCameraBySerial(const std::string& serial) const;
    /// By the address that a camera has in its own network.
    bool hasCameraAtAddress(const std::string& address) const;
    bool isCameraAddrIdFree(int addrId) const;
    bool isCloudRecordingEnabled(int cameraId) const;
    /// Not 0 when the service has another version for that type of camera: see `compareFirmwareVersions`. Main thread.
    int isFirmwareUpdateAvailable(const std::string& version, const std::string& cameraType) const;
    /// True when there was one.
    bool removeCameraPicture(unsigned cameraId, unsigned addrId);

    // ---- Hubs

    void parseHubs(const Json::Value& hubs);
    void parseHubList(const std::string& reply);
    void upsertHub(const Json::Value& hub);
    void removeHub(int id);

    std::vector<HubRecord> getHubList() const { return m_hubs.getAll(); }
    /// A record with id -1 when there is none.
    HubRecord getHubById(int id) const;

    /// Cameras or hubs have changed since the home page last showed them.
    bool getDeviceListChanged() const { return m_deviceListChanged; }
    void setDeviceListChanged(bool changed) { m_deviceListChanged = changed; }

    // ---- This phone as a camera or hub. Any thread.

    CameraData* getCameraData() { return &m_cameraData; }
    HubData* getHubData() { return &m_hubData; }
    CameraRecord getOwnCamera() const { return m_cameraData.getRecord(); }
    std::string getHubInfo() const { return m_hubData.getHubInfoText(); }
    /// From a text that holds a "cameraInfo" or "hubInfo" object.
    void setOwnCameraInfo(const std::string& text) { m_cameraData.parseCameraInfo(text); }
    void setOwnHubInfo(const std::string& text) { m_hubData.parseHubInfo(text); }

    /// The id by which viewers reach this phone directly; 0 before the rendezvous server has given one.
    unsigned getPeerId() const { return m_peerId; }
    void setPeerId(unsigned id) { m_peerId = id; }

    /// Latest picture of this phone's camera.
    void setSnapshotData(const char* bytes, unsigned length, int width, int height);
    std::string getSnapshotData(int& width, int& height) const;

    // ---- Cloud storage

    void parseCloudPlans(const std::string& reply);
    /// Anything but an array changes nothing.
    void takeCloudPlans(const Json::Value& plans) { m_cloudPlans.take(plans); }
    /// An empty plan when there is none. Asks the server for the plans while they are unknown.
    CloudPlan getCloudPlanByProductId(const std::string& planId) { return m_cloudPlans.find(planId); }
    const std::vector<CloudPlan>& getCloudPlans() const { return m_cloudPlans.getAll(); }

    /// Replaces all, whatever the reply says.
    void parseSubscriptions(const std::string& reply);
    void upsertSubscription(const Json::Value& subscription);
    std::vector<Subscription> getSubscriptions() const { return m_subscriptions.getAll(); }
    /// A record with id -1 when there is none, as by its own id.
    Subscription getSubscriptionByCameraId(int cameraId) const;
    Subscription getSubscriptionById(int id) const;
    bool hasSubscriptionForCamera(int cameraId) const;
    /// Subscriptions can share storage in up to four groups, "A" to "D".
    int countGroupedSubscriptions() const;
    bool isGroupLetterUsed(const std::string& letter) const;
    /// Empty when all are used.
    std::string nextFreeGroupLetter() const;
    const std::string& getBillingCycle() const { return m_billingCycle; }
    void setBillingCycle(const std::string& cycle) { m_billingCycle = cycle; }

    void parseConstPlans(const std::string& reply);
    /// Nothing happens when the device has a record already.
    void addConstPlan(const Json::Value& plan);
    std::vector<ConstPlan> getConstPlans() const { return m_constPlans.getAll(); }
    /// An empty record when there is none.
    ConstPlan getConstPlanByDid(const std::string& did) const;

    void parseRegions(const Json::Value& regions);
    const std::vector<Region>& getRegions() const { return m_regions; }

    // Access to the cloud storage. Any thread.
    std::string getCloudSecretAccessKey() const { return m_cloudSecretAccessKey.get(); }
    void setCloudSecretAccessKey(const std::string& key) { m_cloudSecretAccessKey.set(key); }
    std::string getCloudAccessKeyId() const { return m_cloudAccessKeyId.get(); }
    void setCloudAccessKeyId(const std::string& id) { m_cloudAccessKeyId.set(id); }
    std::string getCloudUserName() const { return m_cloudUserName.get(); }
    void setCloudUserName(const std::string& name) { m_cloudUserName.set(name); }
    std::string getCloudRegion() const { return m_cloudRegion.get(); }
    void setCloudRegion(const std::string& region) { m_cloudRegion.set(region); }
    std::string getCloudBucket() const { return m_cloudBucket.get(); }
    void setCloudBucket(const std::string& bucket) { m_cloudBucket.set(bucket); }

    // ---- Recording schedules. Any thread may read.

    void parseSchedules(const std::string& reply);
    void upsertSchedule(const Json::Value& schedule);
    void removeSchedule(int id);
    /// A record with id -1 when there is none.
    Schedule getScheduleById(int id) const;
    std::vector<Schedule> getSchedules() const { return m_schedules.getAll(); }
    bool hasSchedule(int cameraId) const;
    /// Whether the camera records now; always true without a schedule.
    bool isInSchedule(int cameraId) const;

    // ---- Time-outs. Any thread may set and cancel; the functions run on the main thread and may do so too.

    /// A name may be in use several times.
    void setTimeout(const std::string& name, std::function<void()> function, float seconds);
    /// The oldest with that name.
    void cancelTimeout(const std::string& name) { m_timeouts.cancel(name); }

    // ---- What the server tells of the program's versions

    int getIosVersion() const { return m_iosVersion; }
    void setIosVersion(int version) { m_iosVersion = version; }
    int getAndroidVersion() const { return m_androidVersion; }
    void setAndroidVersion(int version) { m_androidVersion = version; }
    const std::string& getAppUpgradeUrl() const { return m_appUpgradeUrl; }
    void setAppUpgradeUrl(const std::string& url) { m_appUpgradeUrl = url; }

    // ---- What screens leave for each other

    SecurityData* getSecurityData() const { return m_securityData.get(); }
    /// The current alarm has been shown.
    bool getAlarmShown() const { return m_alarmShown; }
    void setAlarmShown(bool shown) { m_alarmShown = shown; }

    /// The program runs for the first time and asks for the mode.
    bool getFirstRun() const { return m_firstRun; }
    void setFirstRun(bool firstRun) { m_firstRun = firstRun; }
    /// Neither the live player nor the phone camera is on screen.
    bool getNoLivePage() const { return m_noLivePage; }
    void setNoLivePage(bool noLivePage) { m_noLivePage = noLivePage; }

    const std::string& getOwnCameraPassword() const { return m_ownCameraPassword; }
    void setOwnCameraPassword(const std::string& password) { m_ownCameraPassword = password; }
    /// Size of the phone camera's pictures.
    std::uint16_t getVideoWidth() const { return m_videoWidth; }
    void setVideoWidth(std::uint16_t width) { m_videoWidth = width; }
    std::uint16_t getVideoHeight() const { return m_videoHeight; }
    void setVideoHeight(std::uint16_t height) { m_videoHeight = height; }

    const std::vector<VendorEntry>& getVendorList() const { return m_vendorList; }
    void setVendorList(std::vector<VendorEntry> vendors) { m_vendorList = std::move(vendors); }
    /// A new camera gets its video level once it stands in the camera list.
    const std::string& getPendingSerial() const { return m_pendingSerial; }
    void setPendingSerial(const std::string& serial) { m_pendingSerial = serial; }
    int getPendingVideoLevel() const { return m_pendingVideoLevel; }
    void setPendingVideoLevel(int level) { m_pendingVideoLevel = level; }

    // ---- Devices in the local network, while they are added or bound. Any thread.

    /// Takes what a device has sent.
    void handleLanMessage(int command, int type, const std::string& body, const std::string& sender) {
        m_lanSetup.handleMessage(command, type, body, sender);
    }
    /// Lets devices answer to more than being looked for.
    bool isAddingCamera() const { return m_lanSetup.addingCamera; }
    void setAddingCamera(bool adding) { m_lanSetup.addingCamera = adding; }

    void addOrUpdateLanDevice(const LanDevice& device) { m_lanSetup.devices.addOrUpdate(device); }
    std::vector<LanDevice> getLanDeviceList() const { return m_lanSetup.devices.getAll(); }
    /// An empty record when there is none, as by serial number.
    LanDevice getLanDevice(const std::string& address) const { return m_lanSetup.devices.findByAddress(address); }
    LanDevice getLanDeviceBySerial(const std::string& serial) const { return m_lanSetup.devices.findBySerial(serial); }
    /// Whether a camera waits for being added.
    bool hasPendingLanDevice() const { return m_lanSetup.devices.hasPending(); }
    /// A device is new, or has left its account.
    bool getLanDeviceAdded() const { return m_lanSetup.devices.added; }
    void setLanDeviceAdded(bool added) { m_lanSetup.devices.added = added; }
    /// That, or a device has gone.
    bool getLanListChanged() const { return m_lanSetup.devices.changed; }
    void setLanListChanged(bool changed) { m_lanSetup.devices.changed = changed; }

    /// Hands a camera or a TV box its settings, encrypted for it; the set-up state follows its answer. False when they
    /// can't be sent.
    bool sendLanSettings(const std::string& address, const std::string& settings) {
        return m_lanSetup.sendSettings(address, settings);
    }
    /// See LanSetup::CameraState and LanSetup::BindState.
    int getCameraSetupState() const { return m_lanSetup.cameraState; }
    void setCameraSetupState(int state) { m_lanSetup.cameraState = state; }
    int getLanBindState() const { return m_lanSetup.bindState; }
    void setLanBindState(int state) { m_lanSetup.bindState = state; }
    /// The camera that has taken its settings.
    int getSetupCameraId() const { return m_lanSetup.cameraId; }
    void setSetupCameraId(int id) { m_lanSetup.cameraId = id; }
    int getSetupCameraAddrId() const { return m_lanSetup.cameraAddrId; }
    void setSetupCameraAddrId(int id) { m_lanSetup.cameraAddrId = id; }
    /// The device that has let itself be bound.
    std::string getBoundDeviceAddress() const { return m_lanSetup.boundAddress.get(); }
    void setBoundDeviceAddress(const std::string& address) { m_lanSetup.boundAddress.set(address); }

    /// Lets the time run on; ten times a second.
    void update(float dt);

private:
    struct Snapshot {
        std::string bytes;
        int width = 0;
        int height = 0;
    };

    AccountData();
    ~AccountData();
    void setUp();

    void sendPendingVideoLevel();
    void requestModeLists();
    Subscription makeSubscription(const Json::Value& subscription);

    std::atomic<int> m_mode = 0;
    std::atomic<int> m_userId = -1;
    std::atomic<int> m_accountId = 0;
    SharedText m_token;
    SharedText m_aesKey;
    SharedText m_socketId;
    SharedText m_streamKey;
    SharedText m_serverKey;
    SharedText m_ftpPassword;

    int m_loginUserId = 0;
    std::string m_username;
    std::string m_password;
    bool m_justSignedIn = false;

    std::string m_accountName;
    std::string m_addressLine1;
    std::string m_addressLine2;
    std::string m_country;
    std::string m_state;
    std::string m_postCode;
    std::string m_dateCreated;
    std::string m_dateUpdated;
    std::string m_region;
    int m_recordingStorage = 0;
    UserRecord m_userInfo;
    std::string m_authKey;

    RecordList<CameraRecord> m_cameras;
    RecordList<HubRecord> m_hubs;
    bool m_deviceListChanged = false;

    CameraData m_cameraData;
    HubData m_hubData;
    std::atomic<unsigned> m_peerId = 0;
    mutable LinuxLock m_snapshotLock;
    Snapshot m_snapshot; // guarded by m_snapshotLock

    CloudPlans m_cloudPlans;
    RecordList<Subscription> m_subscriptions;
    std::string m_billingCycle;
    RecordList<ConstPlan> m_constPlans;
    std::vector<Region> m_regions;
    SharedText m_cloudSecretAccessKey;
    SharedText m_cloudAccessKeyId;
    SharedText m_cloudUserName;
    SharedText m_cloudRegion;
    SharedText m_cloudBucket;

    RecordList<Schedule> m_schedules;

    LanSetup m_lanSetup;

    NamedTimeouts m_timeouts;
    float m_secondClock = 0; // for the work of each whole second

    int m_iosVersion = 0;
    int m_androidVersion = 0;
    std::string m_appUpgradeUrl;

    std::unique_ptr<SecurityData> m_securityData;
    bool m_alarmShown = false;
    bool m_firstRun = false;
    bool m_noLivePage = true;
    std::string m_ownCameraPassword;
    std::uint16_t m_videoWidth = 0;
    std::uint16_t m_videoHeight = 0;

    std::vector<VendorEntry> m_vendorList;
    std::string m_pendingSerial;
    int m_pendingVideoLevel = -1;
};
