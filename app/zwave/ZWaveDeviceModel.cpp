#include "app/zwave/ZWaveDeviceModel.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/zwave/ZWaveModelContactSensorAll.h"
#include "app/zwave/ZWaveModelGarageDoor.h"
#include "app/zwave/ZWaveModelLight.h"
#include "app/zwave/ZWaveModelMultipleSwitch.h"

namespace {

constexpr float WIDTH = 0.9f; // of the screen's
constexpr char WATCH[] = "connection";

template <class Tile>
ZWaveDeviceModel* create(int deviceId) {
    return Tile::create(deviceId);
}

constexpr struct {
    unsigned type;
    const char* icon;
    ZWaveDeviceModel* (*create)(int deviceId);
} MODELS[] = {
    {2, "main_icon/main_icon_light.png", create<ZWaveModelMultipleSwitch>},
    {3, "main_icon/main_icon_light.png", create<ZWaveModelLight>},
    {7, "main_icon/main_icon_door.png", create<ZWaveModelContactSensorAll>},
    {9, "main_icon/main_icon_garage.png", create<ZWaveModelGarageDoor>},
};

/// Switches also report their two states as numbers.
bool isSame(const MYJson::Value& sent, const MYJson::Value& reported) {
    return sent.isBool() ? sent.asBool() == (jsonInt(reported) != 0) : jsonInt(sent) == jsonInt(reported);
}

} // namespace

ZWaveDeviceModel* ZWaveDeviceModel::createByModelType(unsigned modelType, int deviceId) {
    for (const auto& model : MODELS)
        if (model.type == modelType)
            return model.create(deviceId);
    return nullptr;
}

const char* ZWaveDeviceModel::getIcon(unsigned modelType) {
    for (const auto& model : MODELS)
        if (model.type == modelType)
            return model.icon;
    return nullptr;
}

bool ZWaveDeviceModel::init(float height) {
    if (!Layout::init())
        return false;
    setContentSize({WIDTH * VisibleSize.width, height});
    return true;
}

void ZWaveDeviceModel::load(int deviceId) {
    const ZWaveData::t_ZWaveDevice device = ZWaveData::getInstance()->getDevice(static_cast<unsigned>(deviceId));
    m_node = ZWaveNode(device);
    loadDevice(device);
}

void ZWaveDeviceModel::onEnter() {
    Layout::onEnter();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
}

void ZWaveDeviceModel::onExit() {
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
    Layout::onExit();
}

void ZWaveDeviceModel::sendValue(const ZWaveAddress& address, const MYJson::Value& value, unsigned destination) {
    const auto sequence =
        sendZWaveRequest(FrameCommand::ZWAVE_SET_VALUE, destination, m_node.createRequest(address, value));
    if (!sequence)
        return load(static_cast<int>(m_node.deviceId)); // nothing will change
    m_awaitedReplies.push_back(*sequence);
    m_sentAddress = address;
    m_sentValue = value;
    schedule([this](float) { watchConnection(); }, WATCH);
}

void ZWaveDeviceModel::watchConnection() {
    const bool isAnswered = m_awaitedReplies.empty();
    if (!isAnswered && LinuxNetMgr::getInstance()->isLoggedIn())
        return;
    unschedule(WATCH);
    m_awaitedReplies.clear();
    if (isAnswered || m_sentValue.isNull())
        return;
    load(static_cast<int>(m_node.deviceId)); // as it was last heard of
    showText(TextId::SERVER_UNREACHABLE);
}

void ZWaveDeviceModel::onServerFrameEvent(EventCustonServerFrame* frame) {
    const ZWaveData* devices = ZWaveData::getInstance();
    if (devices->hasNewDevices() && devices->getDevice(m_node.deviceId).id != 0)
        return load(static_cast<int>(m_node.deviceId));
    const auto& report = devices->getReport();
    if (report && m_node.hasSent(*report)) {
        if (report->address == m_sentAddress && isSame(m_sentValue, report->value))
            m_sentValue = MYJson::Value();
        onReport(*report);
        return;
    }
    const bool isReply = frame->getCommand() == FrameCommand::ZWAVE_SET_VALUE && frame->getType() == FRAME_REPLY;
    if (isReply && takeReply(*frame) && jsonInt(stringToJson(frame->getBody()), "status") != 1) {
        load(static_cast<int>(m_node.deviceId)); // as it still is
        showText(TextId::CONTROLLER_OFFLINE);
    }
}

/// Whether it answers a request of this tile, which then waits for it no longer.
bool ZWaveDeviceModel::takeReply(const EventCustonServerFrame& reply) {
    if (std::erase(m_awaitedReplies, reply.getSequence()) != 0)
        return true;
    if (m_awaitedReplies.empty() || reply.getSequence() != UNKNOWN_REQUEST)
        return false;
    m_awaitedReplies.erase(m_awaitedReplies.begin());
    return true;
}
