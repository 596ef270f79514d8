#include "app/net/ServerChangeMgr.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/ClientKeys.h"
#include "app/net/ConnectionValues.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/account/StoredSession.h"
#include "engine/core/Director.h"
#include "engine/core/Scheduler.h"
#include "engine/platform/Application.h"
#include "engine/platform/Clock.h"
#include "engine/platform/UserDefault.h"

#include <algorithm>
#include <array>
#include <chrono>

using engine::UserDefault;

namespace {

constexpr int REGISTRATION_INTERVAL = 16; // seconds, as the others
constexpr int SERVER_INFO_INTERVAL = 4;
constexpr int GATEWAY_CONNECT_LIMIT = 16;

constexpr int SESSION_EXPIRED = 102; // "code" of a refused sign-in

constexpr std::array VERSION_KEYS = {"version_0", "version_1", "version_2"};

std::int64_t nowInSeconds() {
    const auto now = engine::Clock::getInstance().now();
    return std::chrono::floor<std::chrono::seconds>(now).time_since_epoch().count();
}

std::string versionText(const char* key) {
    return intToString(UserDefault::getInstance()->getInt(key), 0);
}

void addVersions(MYJson::Value& body) {
    for (const char* key : VERSION_KEYS)
        body[key] = versionText(key);
}

bool isGateway(const ServerAddress& server) {
    return (server.host == GatewayHost || server.host == GatewayAddress) && server.port == DEFAULT_SERVER_PORT;
}

/// Requests that lead to a sign-in.
bool mayLeaveBeforeSignIn(FrameCommand command) {
    constexpr std::array COMMANDS = {
        FrameCommand::SERVER_INFO,         FrameCommand::FIND_SERVER, FrameCommand::REGISTER,
        FrameCommand::OAUTH_LOGIN,         FrameCommand::USER_LOGIN,  FrameCommand::USER_RELOGIN,
        FrameCommand::USER_FORGOT_PASSWORD};
    return std::find(COMMANDS.begin(), COMMANDS.end(), command) != COMMANDS.end();
}

void openUpgradePage() {
    std::string url = AccountData::getInstance()->getAppUpgradeUrl() + "?device_type=ios";
    for (const char* key : VERSION_KEYS)
        url += std::string("&") + key + '=' + versionText(key);
    if (engine::Application* application = engine::Application::getInstance())
        application->openURL(url);
}

/// What the replies to registration and to the request for server information have in common.
void takeServerValues(const MYJson::Value& reply) {
    if (reply.isMember("web_protocol"))
        WebBaseUrl = jsonText(reply, "web_protocol") + "://" + jsonText(reply, "web_domain");

    const MYJson::Value& versions = jsonMember(reply, "versionInfo");
    AccountData* account = AccountData::getInstance();
    account->setIosVersion(jsonInt(jsonMember(versions, "ios"), "ios_current_version_number"));
    account->setAndroidVersion(jsonInt(jsonMember(versions, "android"), "android_current_version_number"));
    account->setAppUpgradeUrl(jsonText(versions, "app_upgrade_url"));
}

void takeTimeouts(const MYJson::Value& reply) {
    const int socketTimeout = jsonInt(reply, "socketTimeout");       // milliseconds
    const int heartBeatTimeout = jsonInt(reply, "heartBeatTimeout"); // likewise
    if (socketTimeout > 999)
        LinuxNetMgr::getInstance()->setSocketTimeout(socketTimeout / 1000);
    if (heartBeatTimeout > 999)
        LinuxNetMgr::getInstance()->setHeartBeatTimeout(heartBeatTimeout / 1000);
}

void saveAddrId() {
    if (getClientAddrId() == 0)
        return;
    UserDefault::getInstance()->setInt("SRC", static_cast<int>(getClientAddrId()));
    UserDefault::getInstance()->flush();
}

void saveAppServer(const MYJson::Value& reply) {
    const MYJson::Value& server = jsonMember(reply, "serverInfo");
    if (server.isNull())
        return;
    UserDefault::getInstance()->setString("AppserverIp", jsonText(server, "server_ip"));
    UserDefault::getInstance()->setInt("AppserverPort", static_cast<std::uint16_t>(jsonInt(server, "server_port")));
}

void takeFirmwareVersions(const MYJson::Value& reply) {
    // A reply about one camera type alone is for the page that asked.
    if (!jsonText(reply, "type").empty())
        return;
    MYJson::Value table(MYJson::objectValue);
    const MYJson::Value& versions = jsonMember(reply, "versions");
    for (unsigned i = 0; versions.isArray() && i < versions.size(); ++i)
        table[jsonText(versions[i], "type")] = jsonText(versions[i], "version_number");
    FirmwareVersionTable = table;
}

void takeDriveAccess(const MYJson::Value& reply) {
    ClientDelegate::getInstance()->onDriveAccess(jsonText(reply, "accessToken"), jsonText(reply, "refreshToken"),
                                                 jsonText(reply, "folderId"));
}

void takeCloudCredentials(const MYJson::Value& reply) {
    AccountData* account = AccountData::getInstance();
    account->setCloudSecretAccessKey(jsonText(reply, "SecretAccessKey"));
    account->setCloudAccessKeyId(jsonText(reply, "AccessKeyId"));
    account->setCloudUserName(jsonText(reply, "UserName"));
    account->setCloudRegion(jsonText(reply, "region"));
    account->setCloudBucket(jsonText(reply, "bucket"));
}

void showChangedDevices() {
    AccountData::getInstance()->setDeviceListChanged(true);
    ClientDelegate::getInstance()->onDevicesChanged();
}

void takePush(const std::string& type, const MYJson::Value& info) {
    AccountData* account = AccountData::getInstance();
    if (type == "camera edit" || type == "camera add") {
        account->upsertCamera(info);
        showChangedDevices();
    } else if (type == "camera remove") {
        account->removeCamera(jsonInt(info, "id"));
        showChangedDevices();
    } else if (type == "hub edit" || type == "hub add") {
        account->upsertHub(info);
        showChangedDevices();
    } else if (type == "hub remove") {
        account->removeHub(jsonInt(info, "id"));
        showChangedDevices();
    } else if (type == "schedule edit" || type == "schedule add") {
        account->upsertSchedule(info);
        ClientDelegate::getInstance()->onSchedulesChanged();
    } else if (type == "schedule remove") {
        account->removeSchedule(jsonInt(info, "id"));
        ClientDelegate::getInstance()->onSchedulesChanged();
    } else if (type == "billing edit") {
        account->upsertSubscription(info);
    } else if (type == "Add E2EE_Plan") {
        account->addConstPlan(info);
    }
}

} // namespace

ServerChangeMgr* ServerChangeMgr::getInstance() {
    static ServerChangeMgr* const instance = new ServerChangeMgr;
    return instance;
}

ServerChangeMgr::ServerChangeMgr() {
    // In this order: the connection's threads use the first two from their first moment on, and go to the server that
    // is selected by then.
    ovq::EventCustonListenerManager* deliveries = ovq::EventCustonListenerManager::getInstance();
    AccountData::getInstance();
    engine::Director::getInstance()->getScheduler()->schedule([this](float /*dt*/) { tick(); }, this, 0.1F, false,
                                                              "ServerChangeMgr");
    deliveries->addListener(this);

    const std::string host = UserDefault::getInstance()->getString("AppserverIp");
    const int port = UserDefault::getInstance()->getInt("AppserverPort");
    if (port > 1 && !host.empty()) {
        select(host, static_cast<std::uint16_t>(port));
        m_state = State::APP_SERVER_CONNECTING;
        restoreSession();
    } else {
        select(GatewayHost, DEFAULT_SERVER_PORT);
    }
    LinuxNetMgr::getInstance();
}

void ServerChangeMgr::restoreSession() {
    const auto session = loadStoredSession();
    if (!session)
        return;

    AccountData::getInstance()->setAESKey(hexToBytes(session->token));
    MYJson::Value body;
    body["publicKey"] = readClientPublicKey();
    body["userId"] = session->userId;
    body["token"] = session->token;
    body["mode"] = session->mode;
    sendFrame(FrameCommand::USER_RELOGIN, FRAME_REQUEST, jsonToString(body), FRAME_RSA, SERVER_ADDR_ID);
}

void ServerChangeMgr::sendFrame(FrameCommand command, FrameType type, const std::string& body,
                                FrameEncryption encryption, int destination) {
    m_queue.add({command, type, body, encryption, destination, nowInSeconds()});
}

// ---- Which server

void ServerChangeMgr::select(const std::string& host, std::uint16_t port) {
    setCurrentServer({host, port});
    setServerPublicKey("");
    m_queue.clear();
}

void ServerChangeMgr::setState(State state) {
    if (state == m_state)
        return;
    m_state = state;
    m_waitStart = 0;
}

void ServerChangeMgr::switchServer(const std::string& host, std::uint16_t port) {
    if (!isCurrentServer(host, port)) {
        select(host, port);
        LinuxNetMgr::getInstance()->requestReconnect();
        setState(State::APP_SERVER_CONNECTING);
    }
}

void ServerChangeMgr::resetToGateway() {
    if (!isOnGateway()) {
        select(GatewayHost, DEFAULT_SERVER_PORT);
        m_versionAccepted = false;
        LinuxNetMgr::getInstance()->requestReconnect();
        setState(State::GATEWAY_CONNECTING);
    }
}

bool ServerChangeMgr::isOnGateway() const {
    return isGateway(LinuxNetMgr::getInstance()->getLiveServer());
}

bool ServerChangeMgr::isGatewaySelected() const {
    return isGateway(getCurrentServer());
}

bool ServerChangeMgr::isCurrentServer(const std::string& host, std::uint16_t port) const {
    const LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    return connection->getLiveServer() == ServerAddress{host, port} &&
           connection->GetConnectState() == ConnectState::CONNECTED;
}

// ---- The steps to a usable server

void ServerChangeMgr::tick() {
    m_queue.dropExpired(nowInSeconds());
    if (LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED)
        tickConnected();
    else
        tickDisconnected();
}

void ServerChangeMgr::tickDisconnected() {
    if (m_waitStart == 0)
        m_waitStart = nowInSeconds();
    if (m_state == State::GATEWAY_CONNECTING || m_state == State::APP_SERVER_CONNECTING)
        return;
    if (!LinuxNetMgr::getInstance()->getAppServerIp().empty())
        setState(isOnGateway() ? State::GATEWAY_CONNECTING : State::APP_SERVER_CONNECTING);
}

void ServerChangeMgr::tickConnected() {
    switch (m_state) {
    case State::GATEWAY_CONNECTING:
        if (isOnGateway()) {
            setState(State::GATEWAY_REGISTERING);
        } else if (isDue(GATEWAY_CONNECT_LIMIT) && getCurrentServer().host == GatewayHost) {
            resetToGateway();
            m_waitStart = nowInSeconds();
        }
        break;
    case State::GATEWAY_REGISTERING:
        if (getClientAddrId() != 0)
            setState(State::GATEWAY_KEY);
        else if (isDue(REGISTRATION_INTERVAL))
            registerDevice();
        break;
    case State::GATEWAY_KEY:
        waitForKey(State::GATEWAY_READY);
        break;
    case State::APP_SERVER_CONNECTING:
        leaveAppServerConnecting();
        break;
    case State::APP_SERVER_KEY:
        waitForKey(State::APP_SERVER_READY);
        break;
    case State::GATEWAY_READY:
    case State::APP_SERVER_READY:
        if (getServerPublicKey().empty())
            setState(isOnGateway() ? State::GATEWAY_KEY : State::APP_SERVER_KEY);
        else
            sendOldestRequest();
        break;
    }
}

void ServerChangeMgr::leaveAppServerConnecting() {
    // The server may have been switched while a connect to another one was under way.
    if (LinuxNetMgr::getInstance()->getLiveServer() != getCurrentServer())
        LinuxNetMgr::getInstance()->requestReconnect();
    else
        setState(isOnGateway() ? State::GATEWAY_CONNECTING : State::APP_SERVER_KEY);
}

void ServerChangeMgr::waitForKey(State ready) {
    if (!getServerPublicKey().empty()) {
        if (m_versionAccepted)
            setState(ready);
    } else if (isDue(SERVER_INFO_INTERVAL)) {
        requestServerInfo();
    }
}

bool ServerChangeMgr::isDue(int seconds) const {
    return m_waitStart == 0 || nowInSeconds() - m_waitStart >= seconds;
}

void ServerChangeMgr::sendOldestRequest() {
    if (m_queue.isEmpty())
        return;
    LinuxNetMgr* connection = LinuxNetMgr::getInstance();
    if (m_state == State::APP_SERVER_READY && !connection->isLoggedIn() &&
        !mayLeaveBeforeSignIn(m_queue.front().command))
        return;
    const ServerRequest request = m_queue.takeFront();
    connection->sendFrame(request.command, request.type, request.body, request.encryption, request.destination);
}

void ServerChangeMgr::registerDevice() {
    if (!isOnGateway())
        return;
    m_waitStart = nowInSeconds();

    MYJson::Value extra;
    extra["deviceName"] = getDeviceName();
    extra["deviceModel"] = getDeviceModel();
    extra["deviceSystemName"] = getSystemName();
    extra["deviceSystemVersion"] = getSystemVersionString();
    addVersions(extra);

    MYJson::Value body;
    body["publicKey"] = readClientPublicKey();
    body["type"] = PlatformName;
    body["name"] = getDeviceName();
    body["uuid"] = getDeviceUUID();
    body["extra"] = jsonToString(extra);
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::GET_ADDR_ID, FRAME_REQUEST, jsonToString(body), FRAME_PLAIN,
                                          SERVER_ADDR_ID);
}

void ServerChangeMgr::requestServerInfo() {
    if (isOnGateway() != (m_state == State::GATEWAY_KEY))
        return;
    m_waitStart = nowInSeconds();

    MYJson::Value body;
    body["addrId"] = 0;
    addVersions(body);
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::SERVER_INFO, FRAME_REQUEST, jsonToString(body), FRAME_PLAIN,
                                          SERVER_ADDR_ID);
}

void ServerChangeMgr::checkVersion() {
    if (UserDefault::getInstance()->getInt("version_0") >= AccountData::getInstance()->getIosVersion()) {
        m_versionAccepted = true;
        return;
    }
    ClientDelegate::getInstance()->offerUpgrade([this](bool accepted) {
        m_versionAccepted = true;
        if (accepted)
            openUpgradePage();
    });
}

// ---- What servers tell

void ServerChangeMgr::onServerFrameEvent(EventCustonServerFrame* frame) {
    switch (frame->getCommand()) {
    case FrameCommand::USER_RELOGIN:
        onRelogin(frame->getBody());
        break;
    case FrameCommand::EVENT_BROADCAST:
        onPush(frame->getBody());
        break;
    case FrameCommand::SCHEDULE_LIST:
        AccountData::getInstance()->parseSchedules(frame->getBody());
        break;
    case FrameCommand::GET_ADDR_ID:
    case FrameCommand::SERVER_INFO:
    case FrameCommand::FIND_SERVER:
    case FrameCommand::FIRMWARE_VERSIONS:
    case FrameCommand::CAMERA_LIST:
    case FrameCommand::SUBSCRIPTION_LIST:
    case FrameCommand::CLOUD_PLAN_LIST:
    case FrameCommand::DRIVE_ACCESS:
    case FrameCommand::IAM_GET_KEY:
    case FrameCommand::CONST_PLAN_LIST:
        if (frame->getType() == FRAME_REPLY)
            onReply(frame->getCommand(), frame->getBody());
        break;
    default:
        break;
    }
}

void ServerChangeMgr::onRelogin(const std::string& body) {
    AccountData* account = AccountData::getInstance();
    if (account->getMode() == 0)
        return;
    const MYJson::Value reply = stringToJson(body);
    if (jsonInt(reply, "status") == 1) {
        account->parseLoginReply(body);
        showChangedDevices();
    } else if (jsonInt(reply, "code") == SESSION_EXPIRED) {
        account->clearSession();
        ClientDelegate::getInstance()->onSessionEnded();
    }
}

void ServerChangeMgr::onReply(FrameCommand command, const std::string& body) {
    AccountData* account = AccountData::getInstance();
    if (command == FrameCommand::CLOUD_PLAN_LIST) {
        account->parseCloudPlans(body);
        return;
    }
    const MYJson::Value reply = stringToJson(body);
    if (jsonInt(reply, "status") != 1)
        return;
    switch (command) {
    case FrameCommand::GET_ADDR_ID:
        onRegistered(reply);
        break;
    case FrameCommand::SERVER_INFO:
        onServerInfo(reply);
        break;
    case FrameCommand::FIND_SERVER:
        saveAppServer(reply);
        break;
    case FrameCommand::FIRMWARE_VERSIONS:
        takeFirmwareVersions(reply);
        break;
    case FrameCommand::CAMERA_LIST:
        account->parseCameraList(body);
        break;
    case FrameCommand::SUBSCRIPTION_LIST:
        account->parseSubscriptions(body);
        break;
    case FrameCommand::DRIVE_ACCESS:
        takeDriveAccess(reply);
        break;
    case FrameCommand::IAM_GET_KEY:
        takeCloudCredentials(reply);
        break;
    case FrameCommand::CONST_PLAN_LIST:
        account->parseConstPlans(body);
        break;
    default:
        break;
    }
}

void ServerChangeMgr::onRegistered(const MYJson::Value& reply) {
    setClientAddrId(jsonUint(reply, "addrId"));
    saveAddrId();
    takeServerValues(reply);
    checkVersion();
    // A reply may come out of the queue after another server was selected.
    const std::string key = jsonText(reply, "publicKey");
    if (m_state != State::GATEWAY_REGISTERING || key.empty())
        return;
    setServerPublicKey(key);
    setState(State::GATEWAY_READY);
}

void ServerChangeMgr::onServerInfo(const MYJson::Value& reply) {
    takeServerValues(reply);
    checkVersion();
    AccountData::getInstance()->parseRegions(jsonMember(reply, "regionName"));
    takeTimeouts(reply);

    // As above. Without a key the request is repeated.
    const std::string key = jsonText(jsonMember(reply, "info"), "public_key");
    if (LinuxNetMgr::getInstance()->GetConnectState() != ConnectState::CONNECTED || key.empty())
        return;
    setServerPublicKey(key);
    if (m_state == State::GATEWAY_KEY) {
        setState(State::GATEWAY_READY);
    } else if (m_state == State::APP_SERVER_KEY) {
        setState(State::APP_SERVER_READY);
        LinuxNetMgr::getInstance()->repeatSignIn();
    }
}

void ServerChangeMgr::onPush(const std::string& body) {
    const MYJson::Value push = stringToJson(body);
    if (const MYJson::Value& info = jsonMember(push, "info"); !info.isNull())
        takePush(jsonText(push, "type"), info);
}
