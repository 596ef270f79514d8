#include "app/net/hub/HubFileIntake.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/DeviceMode.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/TcpListener.h"
#include "app/net/account/ServerRequests.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int FIRST_PORT = 12'101;
constexpr int LAST_PORT = FIRST_PORT + 100;
constexpr int TICK_TIME = 1000; // milliseconds

} // namespace

HubFileIntake::HubFileIntake(std::string directory) : m_clips(std::move(directory)) {}

HubFileIntake::~HubFileIntake() {
    setServer(nullptr);
}

void HubFileIntake::setServer(std::unique_ptr<FtpServer> server) {
    if (m_thread.joinable()) {
        m_running = false;
        m_wake.set();
        m_thread.join();
        m_wake.clear();
    }
    if (m_server)
        m_server->stop();
    m_server = std::move(server);
    if (m_server) {
        bindCallbacks();
        m_running = true;
        m_thread = std::thread([this] { run(); });
    }
}

void HubFileIntake::bindCallbacks() {
    const auto onClosed = [this](int client) { m_clips.onClosed(client); };
    m_server->setControlCloseCallback(onClosed);
    m_server->setControlErrorCallback(onClosed);
    m_server->setDataErrorCallback([this](int client) { m_clips.onStoreError(client); });
    m_server->setLoginCallback([this](int client, const std::string& user, const std::string& password) {
        m_clips.onLogin(client, user, password);
    });
    m_server->setStoreBeginCallback([this](int client) { m_clips.onStoreBegin(client); });
    m_server->setDataReceivedCallback(
        [this](int client, const std::string& bytes, int count) { m_clips.onData(client, bytes, count); });
    m_server->setStoreEndCallback([this](int client) { m_clips.onStoreEnd(client); });
}

void HubFileIntake::run() {
    while (m_running) {
        tick();
        m_wake.wait(TICK_TIME);
    }
}

void HubFileIntake::tick() {
    if (isCameraOrHub(AccountData::getInstance()->getMode()))
        keepServerReachable();
    else if (m_server->isRunning())
        m_server->stop();
    makeRecordings();
}

void HubFileIntake::keepServerReachable() {
    const std::string address = LinuxNetMgr::getInstance()->getLocalAddress();
    if (address.empty())
        return;
    // People type the usual port into their cameras: whoever held it may have gone.
    const auto mayMove = [this] {
        return m_port != FIRST_PORT && !m_server->hasClients() && TcpListener(FIRST_PORT).isOpen();
    };
    if (m_server->isRunning() && (m_server->getAddress() != address || mayMove()))
        m_server->stop();
    if (m_server->isRunning() || startServer(address))
        announce(address + ':' + std::to_string(m_port));
}

bool HubFileIntake::startServer(const std::string& address) {
    const bool ipv6 = address.find(':') != std::string::npos;
    for (m_port = FIRST_PORT; m_port <= LAST_PORT; ++m_port)
        if (m_server->start(address, m_port, ipv6 ? 1 : 0) == 0)
            return true;
    return false;
}

void HubFileIntake::announce(const std::string& url) {
    const int connection = LinuxNetMgr::getInstance()->getNotices().getConnection();
    HubData& hubData = *AccountData::getInstance()->getHubData();
    if (hubData.isOutdated())
        return;
    const HubRecord hub = hubData.getRecord();
    if (std::exchange(m_announcedFor, {hub.id, connection}) != std::pair(hub.id, connection))
        m_announcedUrl.clear(); // it may have been lost with the former connection
    if (hub.id == 0 || url == m_announcedUrl)
        return;
    MYJson::Value parameters = stringToObject(hub.parameters);
    // The record may be older than what was announced last: then it says nothing any more.
    if (m_announcedUrl.empty() && jsonText(parameters, "ftpUrl") == url) {
        m_announcedUrl = url;
        return;
    }
    parameters["ftpUrl"] = url;
    MYJson::Value body;
    body["hubId"] = hub.id;
    body["name"] = hub.name;
    body["parameters"] = jsonToString(parameters);
    const std::string settings = jsonToString(body);
    if (!requestFromServer(FrameCommand::HUB_EDIT, settings))
        return;
    hubData.updateFromHubJson(settings);
    m_announcedUrl = url;
}

void HubFileIntake::makeRecordings() {
    for (const FtpClip& clip : m_clips.takeComplete())
        ClientDelegate::getInstance()->recordClip(clip.path, clip.cameraId, clip.endTime, clip.session);
}
