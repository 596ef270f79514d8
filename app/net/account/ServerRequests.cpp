#include "app/net/account/ServerRequests.h"

#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetMgr.h"

void requestFromServer(FrameCommand command) {
    LinuxNetMgr::getInstance()->sendFrame(command, FRAME_REQUEST, "{}", FRAME_AES, SERVER_ADDR_ID);
}
