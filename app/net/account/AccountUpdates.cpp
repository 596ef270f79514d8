#include "app/net/account/AccountUpdates.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/DeviceMode.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/account/ServerRequests.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::array NEEDED_LISTS = {FrameCommand::SUBSCRIPTION_LIST, FrameCommand::CAMERA_LIST,
                                     FrameCommand::SCHEDULE_LIST};

// Seconds
constexpr float FIRST_PAUSE = 5;
constexpr float LONGEST_PAUSE = 60;

AccountData* store() {
    return AccountData::getInstance();
}

void showChangedDevices() {
    store()->setDeviceListChanged(true);
    ClientDelegate::getInstance()->onDevicesChanged();
}

void takePush(const std::string& body) {
    const MYJson::Value push = stringToJson(body);
    const std::string type = jsonText(push, "type");
    const MYJson::Value& info = jsonMember(push, "info");
    AccountData* account = store();
    if (info.isNull())
        return;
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

/// A reply that comes after the sign-out belongs to an account that must not get the next one's recordings.
bool isSignedOut() {
    return store()->getUserId() == -1;
}

void takeDriveAccess(const MYJson::Value& reply) {
    if (isSignedOut())
        return;
    ClientDelegate::getInstance()->onDriveAccess(jsonText(reply, "accessToken"), jsonText(reply, "refreshToken"),
                                                 jsonText(reply, "folderId"));
}

void takeCloudCredentials(const MYJson::Value& reply) {
    if (isSignedOut())
        return;
    AccountData* account = store();
    account->setCloudSecretAccessKey(jsonText(reply, "SecretAccessKey"));
    account->setCloudAccessKeyId(jsonText(reply, "AccessKeyId"));
    account->setCloudUserName(jsonText(reply, "UserName"));
    account->setCloudRegion(jsonText(reply, "region"));
    account->setCloudBucket(jsonText(reply, "bucket"));
}

/// What is taken from replies that report success.
constexpr struct {
    FrameCommand command;
    void (*take)(const std::string& body, const MYJson::Value& reply);
} REPLIES[] = {
    {FrameCommand::CAMERA_LIST, [](const std::string& body, const auto&) { store()->parseCameraList(body); }},
    {FrameCommand::HUB_LIST, [](const std::string& body, const auto&) { store()->parseHubList(body); }},
    {FrameCommand::SUBSCRIPTION_LIST, [](const std::string& body, const auto&) { store()->parseSubscriptions(body); }},
    {FrameCommand::CLOUD_PLAN_LIST, [](const std::string& body, const auto&) { store()->parseCloudPlans(body); }},
    {FrameCommand::CONST_PLAN_LIST, [](const std::string& body, const auto&) { store()->parseConstPlans(body); }},
    {FrameCommand::FIRMWARE_VERSIONS, [](const std::string&, const auto& reply) { takeFirmwareVersions(reply); }},
    {FrameCommand::DRIVE_ACCESS, [](const std::string&, const auto& reply) { takeDriveAccess(reply); }},
    {FrameCommand::IAM_GET_KEY, [](const std::string&, const auto& reply) { takeCloudCredentials(reply); }},
};

void takeReply(FrameCommand command, const std::string& body) {
    for (const auto& each : REPLIES) {
        if (each.command != command)
            continue;
        const MYJson::Value reply = stringToJson(body);
        if (jsonInt(reply, "status") == 1)
            each.take(body, reply);
    }
}

} // namespace

void AccountUpdates::onServerFrameEvent(EventCustonServerFrame* frame) {
    noteMissingLists(*frame);
    if (frame->getCommand() == FrameCommand::EVENT_BROADCAST)
        takePush(frame->getBody());
    else if (frame->getCommand() == FrameCommand::SCHEDULE_LIST)
        store()->parseSchedules(frame->getBody());
    else if (frame->getType() == FRAME_REPLY)
        takeReply(frame->getCommand(), frame->getBody());
    noteMissingPlan(*frame);
}

void AccountUpdates::noteMissingLists(const EventCustonServerFrame& frame) {
    const FrameCommand command = frame.getCommand();
    const auto isGranted = [&frame] { return jsonInt(stringToJson(frame.getBody()), "status") == 1; };
    if (isSignIn(command) && isGranted()) {
        m_missingLists = {NEEDED_LISTS.begin(), NEEDED_LISTS.end()};
        m_pause = FIRST_PAUSE;
        m_waited = 0;
    } else if (m_missingLists.contains(command) && isGranted()) {
        m_missingLists.erase(command);
        if (command == FrameCommand::CAMERA_LIST && isCameraOrHub(store()->getMode()))
            store()->setDeviceListChanged(true); // the hub's page may have stopped waiting for it
    }
}

void AccountUpdates::noteMissingPlan(const EventCustonServerFrame& frame) {
    const bool hasSubscriptions = frame.getCommand() == FrameCommand::SUBSCRIPTION_LIST ||
                                  (frame.getCommand() == FrameCommand::EVENT_BROADCAST &&
                                   jsonText(stringToJson(frame.getBody()), "type") == "billing edit");
    if (!hasSubscriptions || !store()->lacksCloudPlan())
        return;
    if (m_missingLists.empty()) {
        m_pause = FIRST_PAUSE;
        m_waited = 0;
    }
    m_missingLists.insert(FrameCommand::CLOUD_PLAN_LIST);
}

void AccountUpdates::tick(float seconds) {
    if (m_missingLists.empty() || !isCameraOrHub(store()->getMode()) || !LinuxNetMgr::getInstance()->isLoggedIn())
        return;
    m_waited += seconds;
    if (m_waited < m_pause)
        return;
    m_waited = 0;
    m_pause = std::min(2 * m_pause, LONGEST_PAUSE);
    for (const FrameCommand list : m_missingLists)
        requestFromServer(list);
}
