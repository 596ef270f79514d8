#pragma once

#include "app/net/ClientDelegate.h"

#include <memory>
#include <vector>

/// Shows on the screens what the connection tells, and hands this device's part to those who play it.
class ClientScreens : public ClientDelegate {
public:
    void onDevicesChanged() override;
    void onSchedulesChanged() override;
    void onSecurityChanged() override;
    void showAlarm() override;
    void hideAlarm() override;
    void onSessionEnded() override;
    void onSignedOut(const std::string& reason) override;
    void onAwake() override;
    void offerUpgrade(const std::function<void(bool)>& onAnswer) override;
    void onDriveAccess(const std::string& accessToken, const std::string& refreshToken,
                       const std::string& folderId) override;

    void startP2PPlay() override;
    void stopP2PPlay() override;
    void onCameraMotion(int cameraId) override;
    void recordClip(const std::string& path, int cameraId, std::int64_t endTime, int session) override;
};
