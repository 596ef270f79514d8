#include "app/net/ServerChangeMgr.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/foundation/NativeProxy.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/ClientKeys.h"
#include "app/net/ConnectionValues.h"
#include "app/net/FrameFormat.h"
#include "app/net/InstalledVersions.h"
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

bool isGateway(const ServerAddress& server) {
    return (server.host == GatewayHost || server.host == GatewayAddress) && server.port == DEFAULT_SERVER_PORT;
}

/// Seconds, which pass while the machine sleeps, too: nobody expects any more what was asked for before.
std::int64_t getQueueTime() {
    return std::chrono::floor<std::chrono::seconds>(engine::Clock::getInstance().steadyNow().time_since_epoch())
        .count();
}

/// Requests that lead to a sign-in.
bool mayLeaveBeforeSignIn(FrameCommand command) {
    constexpr std::array COMMANDS = {
        FrameCommand::SERVER_INFO,         FrameCommand::FIND_SERVER, FrameCommand::REGISTER,
        FrameCommand::OAUTH_LOGIN,         FrameCommand::USER_LOGIN,  FrameCommand::USER_RELOGIN,
        FrameCommand::USER_FORGOT_PASSWORD};
    return std::find(COMMANDS.begin(), COMMANDS.end(), command) != COMMANDS.end();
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
    engine::Director::getInstance()->getScheduler()->schedule([this](float seconds) { tick(seconds); }, this, 0.1F,
                                                              false, "ServerChangeMgr");
    deliveries->addListener(this);
    deliveries->addListener(&m_sessionKeeper);
    deliveries->addListener(&m_accountUpdates);
    noteInstalledVersion();

    const ServerAddress accountServer = loadAccountServer();
    if (accountServer.port > 0) {
        select(accountServer.host, accountServer.port);
        m_state = State::APP_SERVER_CONNECTING;
    } else {
        select(GatewayHost, DEFAULT_SERVER_PORT);
    }
    LinuxNetMgr::getInstance();
    if (loadStoredSession())
        m_sessionKeeper.signIn();
}

void ServerChangeMgr::sendFrame(FrameCommand command, FrameType type, const std::string& body,
                                FrameEncryption encryption, int destination) {
    m_queue.add({command, type, body, encryption, destination, getQueueTime()});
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
    if (!isOnGateway() || !isGatewaySelected()) {
        select(GatewayHost, DEFAULT_SERVER_PORT);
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

bool ServerChangeMgr::isReady() const {
    const ServerAddress server = getCurrentServer();
    return (m_state == State::GATEWAY_READY || m_state == State::APP_SERVER_READY) &&
           isCurrentServer(server.host, server.port) && !getServerPublicKey().empty();
}

// ---- The steps to a usable server

void ServerChangeMgr::tick(float seconds) {
    m_time += seconds;
    m_queue.dropExpired(getQueueTime());
    if (LinuxNetMgr::getInstance()->GetConnectState() == ConnectState::CONNECTED)
        tickConnected();
    else
        tickDisconnected();
    m_sessionKeeper.tick(seconds);
    m_accountUpdates.tick(seconds);
}

void ServerChangeMgr::tickDisconnected() {
    if (m_waitStart == 0)
        m_waitStart = getTime();
    if (m_state == State::GATEWAY_CONNECTING || m_state == State::APP_SERVER_CONNECTING)
        return;
    if (!LinuxNetMgr::getInstance()->getAppServerIp().empty())
        setState(isOnGateway() ? State::GATEWAY_CONNECTING : State::APP_SERVER_CONNECTING);
}

void ServerChangeMgr::tickConnected() {
    switch (m_state) {
    case State::GATEWAY_CONNECTING:
    case State::APP_SERVER_CONNECTING:
        leaveConnecting();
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

void ServerChangeMgr::leaveConnecting() {
    // The server may have been switched while a connect to another one was under way.
    if (LinuxNetMgr::getInstance()->getLiveServer() != getCurrentServer())
        LinuxNetMgr::getInstance()->requestReconnect();
    else
        setState(isOnGateway() ? State::GATEWAY_REGISTERING : State::APP_SERVER_KEY);
}

void ServerChangeMgr::waitForKey(State ready) {
    if (!getServerPublicKey().empty())
        setState(ready);
    else if (isDue(SERVER_INFO_INTERVAL))
        requestServerInfo();
}

bool ServerChangeMgr::isDue(int seconds) const {
    return m_waitStart == 0 || getTime() - m_waitStart >= seconds;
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
    m_waitStart = getTime();

    MYJson::Value extra;
    extra["deviceName"] = getDeviceName();
    extra["deviceModel"] = getDeviceModel();
    extra["deviceSystemName"] = getSystemName();
    extra["deviceSystemVersion"] = getSystemVersionString();
    addInstalledVersions(extra);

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
    m_waitStart = getTime();

    MYJson::Value body;
    body["addrId"] = 0;
    addInstalledVersions(body);
    LinuxNetMgr::getInstance()->sendFrame(FrameCommand::SERVER_INFO, FRAME_REQUEST, jsonToString(body), FRAME_PLAIN,
                                          SERVER_ADDR_ID);
}

void ServerChangeMgr::checkVersion() {
    if (m_newestVersion <= getInstalledVersion() || m_newestVersion == m_offeredVersion)
        return;
    m_offeredVersion = m_newestVersion;
    ClientDelegate::getInstance()->offerUpgrade([this](bool accepted) {
        engine::Application* application = engine::Application::getInstance();
        if (accepted && application)
            application->openURL(m_upgradeUrl + "?device_type=ios" + getInstalledVersionsQuery());
    });
}

// ---- What servers tell

void ServerChangeMgr::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    const bool isOurs = command == FrameCommand::GET_ADDR_ID || command == FrameCommand::SERVER_INFO ||
                        command == FrameCommand::FIND_SERVER;
    if (!isOurs || frame->getType() != FRAME_REPLY)
        return;
    const MYJson::Value reply = stringToJson(frame->getBody());
    if (jsonInt(reply, "status") != 1)
        return;
    if (command == FrameCommand::GET_ADDR_ID)
        onRegistered(reply);
    else if (command == FrameCommand::SERVER_INFO)
        onServerInfo(reply);
    else if (const MYJson::Value& server = jsonMember(reply, "serverInfo"); !server.isNull())
        saveAccountServer(server);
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
    if (m_state == State::GATEWAY_KEY)
        setState(State::GATEWAY_READY);
    else if (m_state == State::APP_SERVER_KEY)
        setState(State::APP_SERVER_READY);
}

void ServerChangeMgr::takeServerValues(const MYJson::Value& reply) {
    if (reply.isMember("web_protocol"))
        WebBaseUrl = jsonText(reply, "web_protocol") + "://" + jsonText(reply, "web_domain");

    const MYJson::Value& versions = jsonMember(reply, "versionInfo");
    m_newestVersion = jsonInt(jsonMember(versions, "ios"), "ios_current_version_number");
    m_upgradeUrl = jsonText(versions, "app_upgrade_url");
}
