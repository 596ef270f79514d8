#pragma once

#include "app/shell/platform/CallScreenLinux.h"

/// The same with a notification of the desktop's. Its buttons activate the default application's actions "answer-call",
/// whose parameter is the camera's id (an int32), and "decline-call".
class CallScreenGtk : public CallScreenLinux {
public:
    ~CallScreenGtk() override;

    void showIncomingCall(const std::string& caller, const std::string& place, int cameraId) override;
    void hide() override;
};
