#pragma once

#include "app/net/EventCustonListenerManager.h"
#include "app/net/account/CameraParameters.h"
#include "app/ui/BaseLayout.h"
#include "app/ui/OwnCameraPage.h"
#include "engine/core/RefPtr.h"

#include <memory>

namespace Json {
class Value;
}

namespace engine {
class EventListenerAcceleration;
class EventListenerTouchOneByOne;
class Scene;
struct Acceleration;
} // namespace engine

namespace engine::ui {
class Text;
}

class CameraController;
class CameraControls;
class CameraPlayer;
class HubContral;

/// This device as a camera: captures and serves for as long as the page exists, also behind its settings. It lies on
/// its side, in a window that is turned for it. Main thread only.
class CameraMain : public BaseLayout, public OwnCameraPage, public ovq::EventCustomDelegate {
public:
    /// Takes the camera from a page that is still there.
    static engine::Scene* createScene();

    CameraMain();
    ~CameraMain() override;

    void onEnter() override;
    void onExit() override;
    void update(float seconds) override;
    void onBack() override;

    void restartCamera() override;
    void stopCamera() override;
    void setLiveSwitch(bool live) override;
    void applyCameraSettings() override;
    void clearStreamBuffer() override;

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    /// How the user holds the device.
    enum class Orientation { ON_ITS_SIDE, UPSIDE_DOWN, UPRIGHT };

    bool init() override;
    void createTexts();
    void openCamera();
    void listenToUser();

    void onAcceleration(const engine::Acceleration& acceleration);
    void turnTo(Orientation orientation);

    void toggleTorch();
    void switchCamera();
    void toggleLive();
    void openHub();

    void startCamera();
    void setTorch(bool isOn);
    void applyTorchMode();

    void showPreview();
    void showState();
    void lookForCamera();
    void tellVideoSizes();
    void announce(float seconds);
    void followRecord();
    void takeEdit(const EventCustonServerFrame& frame);
    void leaveIfRemoved(const Json::Value& push);

    const std::shared_ptr<HubContral> m_contral;
    std::unique_ptr<CameraController> m_camera;
    CameraParameters m_applied; // to the camera

    // Children
    CameraPlayer* m_preview = nullptr;
    engine::ui::Text* m_sleepText = nullptr;
    engine::ui::Text* m_statistics = nullptr;
    std::unique_ptr<CameraControls> m_controls;

    // While on the stage
    engine::RefPtr<engine::EventListenerAcceleration> m_accelerationListener;
    engine::RefPtr<engine::EventListenerTouchOneByOne> m_touchListener;

    Orientation m_orientation = Orientation::ON_ITS_SIDE;
    bool m_isLive = false;
    bool m_isTorchOn = false;   // by the user
    bool m_hasNewSizes = false; // of a camera that was found while another page covered this one

    // In seconds
    float m_idleTime = 0;          // without a touch or a movement of the device
    float m_timeToLiveNotice = 0;  // 0 when none is due
    float m_sinceAnnouncement = 0; // in the local network

    double m_lastAcceleration[3] = {};
};
