#pragma once

#include "app/addcamera/WizardPage.h"
#include "app/ui/widgets/WifiRows.h"
#include "engine/core/RefPtr.h"

#include <string>

class OwnCameraForm;

/// The wizard that adds a camera of the program's own line: brings it into the home's network if need be, finds it
/// there and hands it the account. The camera's answers come to the account's LAN set-up, which the page watches. Main
/// thread only.
class AddBrindlemarCamera : public WizardPage {
public:
    static AddBrindlemarCamera* create(engine::Size size);
    ~AddBrindlemarCamera() override;

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;
    void onBack() override;

protected:
    void onNext() override;

private:
    enum class Step {
        KIND,
        CAMERAS,
        SETTINGS,
        WAY, // into the network: by a code for the camera's lens, by its access point, or it is there already
        CODE_WIFI,
        CODE,
        AWAIT_AFTER_CODE,
        ACCESS_POINT_WIFI,
        JOIN_ACCESS_POINT,
        LEAVE_ACCESS_POINT,
        AWAIT_AFTER_NETWORK,
        DETECT,
    };
    struct WifiForm {
        engine::RefPtr<engine::ui::Layout> content; // null until first shown
        WifiRows rows;
    };

    void showKinds();
    void showCameras();
    void showSettings(const std::string& address);
    void showWays();
    void showWifiForm(Step step);
    void showCode();
    void showHint(Step step, TextId hint);
    /// `onTimeout` runs if the camera doesn't come in time.
    void await(Step step, int seconds, const std::function<void()>& onTimeout);
    void awaitAfterCode();
    void awaitAfterNetwork();

    void leaveStep();
    void takeWifi(Step next);
    void sendAccount();
    void sendWifi();
    void onAccepted();
    void followBinding();
    void showBoundCamera();

    Step m_step = Step::KIND;
    WifiForm m_codeWifi;
    WifiForm m_accessPointWifi;
    std::string m_wifiName;
    std::string m_wifiPassword;
    engine::RefPtr<OwnCameraForm> m_settings; // of the camera that was chosen last
    std::string m_serialNumber;               // of the camera that was handed the account
};
