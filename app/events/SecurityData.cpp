#include "app/events/SecurityData.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/FrameFormat.h"
#include "app/net/ServerChangeMgr.h"
#include "app/shell/GlobalMethod.h"

namespace {

constexpr int StatusBroadcast = 48;
constexpr int GetStatus = 49;

std::string statusWord(int armLevel, int armStatus) {
    if (armStatus == 9)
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
    m_armLevel = armLevel;
    m_armStatus = armStatus;
    m_statusWord = statusWord(armLevel, armStatus);
    GlobalMethod::refreshPart("Main");
    GlobalMethod::refreshPart("SecurityLayer");
}

void SecurityData::reset() {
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
    const bool tells = jsonMember(status, "arm_level").isNumeric() || jsonMember(status, "arm_status").isNumeric();
    if (!tells || (isReply && jsonInt(status, "status") != 1))
        return;
    setStatus(jsonInt(status, "arm_level"), jsonInt(status, "arm_status"));
}
