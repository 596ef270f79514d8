#include "app/events/SecurityData.h"

#include "app/events/Alarm.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/shell/GlobalMethod.h"

namespace {

constexpr int StatusBroadcast = 48;
constexpr int GetStatus = 49;
constexpr int Ringing = 9; // an arm status

std::string statusWord(int armLevel, int armStatus) {
    if (armStatus == Ringing)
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

} // namespace

int SecurityData::startListening() {
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
    return 1;
}

void SecurityData::requestStatus() {
    if (m_enabled)
        ServerChangeMgr::getInstance()->sendFrame(GetStatus, FrameRequest, "{}", FrameAES, ServerAddrId);
}

void SecurityData::setStatus(int armLevel, int armStatus) {
    if (armLevel == m_armLevel && armStatus == m_armStatus)
        return;
    const bool wasRinging = m_armStatus == Ringing;
    m_armLevel = armLevel;
    m_armStatus = armStatus;
    m_statusWord = statusWord(armLevel, armStatus);
    GlobalMethod::refreshPart("Main");
    GlobalMethod::refreshPart("SecurityLayer");

    if (armStatus == Ringing && !wasRinging) {
        startAlarm();
    } else if (wasRinging && armStatus != Ringing) {
        endAlarm();
    }
}

void SecurityData::takeStatus(const MYJson::Value& status) {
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

void SecurityData::showPendingAlarm() {
    AccountData* account = AccountData::getInstance();
    if (!m_pendingAlarm || account->getAlarmShown())
        return;
    m_pendingAlarm = false;
    account->setAlarmShown(true);
    Alarm::show();
}

void SecurityData::endAlarm() {
    m_pendingAlarm = false;
    AccountData::getInstance()->setAlarmShown(false);
    Alarm::hide();
}

void SecurityData::reset() {
    if (m_armStatus == Ringing)
        endAlarm();
    m_enabled = false;
    m_armLevel = -1;
    m_armStatus = -1;
    m_statusWord.clear();
}

void SecurityData::onServerFrameEvent(EventCustonServerFrame* frame) {
    const bool isReply = frame->getCommand() == GetStatus && frame->getType() == FrameReply;
    if (!isReply && frame->getCommand() != StatusBroadcast)
        return;
    const MYJson::Value status = stringToJson(frame->getBody());
    if (isReply && jsonInt(status, "status") != 1)
        return;
    takeStatus(status);
}
