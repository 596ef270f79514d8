#include "app/zwave/ZWaveNode.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/net/LinuxNetMgr.h"
#include "app/ui/widgets/MessageBoxes.h"

std::optional<int> sendZWaveRequest(FrameCommand command, unsigned destination, const MYJson::Value& body) {
    int sequence = 0;
    const bool isSent = LinuxNetMgr::getInstance()->sendFrame(command, FRAME_REQUEST, jsonToString(body), FRAME_AES,
                                                              static_cast<int>(destination), &sequence);
    if (isSent)
        return sequence;
    showText(TextId::SERVER_UNREACHABLE);
    return std::nullopt;
}

ZWaveNode::ZWaveNode(const ZWaveData::t_ZWaveDevice& device)
    : deviceId(device.id),
      addrId(device.addrId),
      homeId(device.homeId),
      nodeId(device.nodeId) {}

bool ZWaveNode::hasSent(const ZWaveReport& report) const {
    return report.nodeId == nodeId && report.addrId == addrId && report.homeId == homeId;
}

MYJson::Value ZWaveNode::createRequest(const ZWaveAddress& address) const {
    MYJson::Value body;
    body["deviceId"] = deviceId;
    body["nodeId"] = nodeId;
    body["instance"] = address.instance;
    body["classId"] = address.classId;
    body["index"] = address.index;
    return body;
}

MYJson::Value ZWaveNode::createRequest(const ZWaveAddress& address, const MYJson::Value& value) const {
    MYJson::Value body = createRequest(address);
    body["value"] = value;
    return body;
}

void ZWaveNode::askValue(const ZWaveAddress& address) const {
    if (deviceId != 0)
        sendZWaveRequest(FrameCommand::ZWAVE_GET_VALUE, addrId, createRequest(address));
}
