#include "app/net/SecurityData.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ClientDelegate.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/account/ServerRequests.h"

namespace {

constexpr int RINGING = 9; // an arm status

std::string statusWord(int armLevel, int armStatus) {
    if (armStatus == RINGING)
        return "alarm";
    switch (armLevel) {
    case 0:
        return "disarmed";
    case 1:
        return "armed_away";
    case 2:
        return "armed_stay";
    default:
        return {};
    }
}

bool isSecurityChange(FrameCommand command) {
    return command == FrameCommand::SECURITY_DISARM || command == FrameCommand::SECURITY_AWAY ||
           command == FrameCommand::SECURITY_STAY;
}

} // namespace

void SecurityData::startListening() {
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
}

void SecurityData::requestStatus() {
    if (m_enabled)
        queueForServer(FrameCommand::SECURITY_GET_STATUS);
}

void SecurityData::setConnected(bool connected) {
    if (connected == m_connected)
        return;
    m_connected = connected;
    if (!m_statusWord.empty())
        ClientDelegate::getInstance()->onSecurityChanged();
}

std::string SecurityData::getStatusWord() const {
    return m_connected || m_statusWord.empty() ? m_statusWord : "offline";
}

bool SecurityData::isRinging() const {
    return m_armStatus == RINGING;
}

void SecurityData::setStatus(int armLevel, int armStatus) {
    if (armLevel == m_armLevel && armStatus == m_armStatus)
        return;
    const bool wasRinging = isRinging();
    m_armLevel = armLevel;
    m_armStatus = armStatus;
    m_statusWord = statusWord(armLevel, armStatus);
    ClientDelegate::getInstance()->onSecurityChanged();

    if (armStatus == RINGING && !wasRinging)
        startAlarm();
    else if (wasRinging && armStatus != RINGING)
        endAlarm();
}

void SecurityData::takeStatus(const MYJson::Value& status) {
    setConnected(true);
    // What isn't told stays as it was: a missing level must not read as disarmed.
    const auto read = [&status](const char* name, int before) {
        const MYJson::Value& value = jsonMember(status, name);
        return value.isNumeric() ? jsonInt(value) : before;
    };
    setStatus(read("arm_level", m_armLevel), read("arm_status", m_armStatus));
}

void SecurityData::startAlarm() {
    // The phone as a camera or hub has a siren of its own, and decides by that.
    const int mode = AccountData::getInstance()->getMode();
    m_pendingAlarm = mode == VIEWER_MODE || mode == 0;
    if (mode == VIEWER_MODE)
        showPendingAlarm();
}

void SecurityData::setPendingAlarm(bool pending) {
    m_pendingAlarm = pending;
    if (pending)
        m_alarmShown = false;
}

void SecurityData::showPendingAlarm() {
    if (!m_pendingAlarm || m_alarmShown)
        return;
    AccountData* account = AccountData::getInstance();
    if (isCameraOrHub(account->getMode()) && !account->getHubData()->isSirenOn())
        return;
    m_pendingAlarm = false;
    m_alarmShown = true;
    ClientDelegate::getInstance()->showAlarm();
}

void SecurityData::endAlarm() {
    m_pendingAlarm = false;
    m_alarmShown = false;
    ClientDelegate::getInstance()->hideAlarm();
}

void SecurityData::reset() {
    if (isRinging())
        endAlarm();
    m_enabled = false;
    m_armLevel = -1;
    m_armStatus = -1;
    m_statusWord.clear();
}

void SecurityData::onServerFrameEvent(EventCustonServerFrame* frame) {
    const FrameCommand command = frame->getCommand();
    const bool isReply =
        frame->getType() == FRAME_REPLY && (command == FrameCommand::SECURITY_GET_STATUS || isSecurityChange(command));
    if (!isReply && command != FrameCommand::SECURITY_STATUS_BROADCAST)
        return;
    const MYJson::Value status = stringToJson(frame->getBody());
    if (isReply && jsonInt(status, "status") != 1)
        return;
    if (isSecurityChange(command))
        requestStatus(); // the service may tell only the others
    else
        takeStatus(status);
}
