#include "app/net/account/ServerRequests.h"

#include "app/net/DeviceMode.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

void requestFromServer(FrameCommand command) {
    LinuxNetMgr::getInstance()->sendFrame(command, FRAME_REQUEST, "{}", FRAME_AES, SERVER_ADDR_ID);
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
