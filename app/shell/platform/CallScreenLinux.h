#pragma once

#include "app/shell/platform/CallScreen.h"

/// What a Linux machine does for a call without a desktop: the ring, and a bar on top of the program's own screens.
class CallScreenLinux : public CallScreen {
public:
    void showIncomingCall(const std::string& caller, int cameraId) override;
    void hide() override;
};
