#include "app/net/account/ServerRequests.h"

#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"
#include "app/net/ServerChangeMgr.h"

bool requestFromServer(FrameCommand command, const std::string& body) {
    return LinuxNetMgr::getInstance()->sendFrame(command, FRAME_REQUEST, body, FRAME_AES, SERVER_ADDR_ID);
}

void notifyService(FrameCommand command, const std::string& body, int session) {
    LinuxNetMgr::getInstance()->getNotices().add({command, body, FRAME_AES, session});
}

void queueForServer(FrameCommand command, const std::string& body) {
    ServerChangeMgr::getInstance()->sendFrame(command, FRAME_REQUEST, body, FRAME_AES, SERVER_ADDR_ID);
}

void queueForCamera(int addrId, FrameCommand command, const std::string& body) {
    ServerChangeMgr::getInstance()->sendFrame(command, FRAME_REQUEST, body, FRAME_PLAIN, addrId);
}

void acknowledge(const EventCustonServerFrame& request) {
    LinuxNetMgr::getInstance()->sendFrame(request.getCommand(), FRAME_REPLY, R"({"status":1})", FRAME_PLAIN,
                                          request.getSrcAddrId());
}

void requestAccountLists() {
    requestFromServer(FrameCommand::SCHEDULE_LIST);
    requestFromServer(FrameCommand::FIRMWARE_VERSIONS);
}

void requestModeLists(int mode) {
    if (mode == VIEWER_MODE) {
        requestFromServer(FrameCommand::CONST_PLAN_LIST);
        requestFromServer(FrameCommand::ZWAVE_CONTROLLER_LIST);
        requestFromServer(FrameCommand::ZWAVE_DEVICE_LIST);
    } else if (isCameraOrHub(mode)) {
        requestFromServer(FrameCommand::SUBSCRIPTION_LIST);
        requestFromServer(FrameCommand::CAMERA_LIST);
    }
}
