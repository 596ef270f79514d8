#pragma once

#include "app/media/serving/ConstRecordingClient.h"
#include "app/media/serving/LocalCameraServer.h"
#include "app/media/serving/LocalRecordingClient.h"
#include "app/media/serving/RecordingClient.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/phonecam/HubCameras.h"

#include <memory>
#include <optional>
#include <vector>

namespace Json {
class Value;
}

/// Serves this device's own camera to those who watch it, in whatever way they come, lets them speak, and records it.
/// Does the same for the IP cameras that have this device as their hub. Main thread only.
class HubContral final : public ovq::EventCustomDelegate {
public:
    /// Begins with the first who shares it, and ends with the last.
    static std::shared_ptr<HubContral> share();
    /// Null while this device is neither a camera nor a hub.
    static HubContral* getInstance() { return s_instance.lock().get(); }

    HubContral();
    ~HubContral();
    HubContral(const HubContral&) = delete;
    HubContral& operator=(const HubContral&) = delete;

    /// Feeds the live stream to viewers that are connected directly, until the last has gone.
    void startP2PPlay();
    void stopP2PPlay();

    /// Whether the camera brings pictures and is recorded or, without a place for recordings, watched.
    bool isCameraRecording() const;
    /// The same for any camera of this device.
    bool isCameraRecording(int cameraId) const;
    /// One of them notices something. It is marked for three seconds.
    void setMotionDetected(int cameraId) { m_hubCameras.setMotionDetected(cameraId); }
    bool isMotionDetected(int cameraId) const { return m_hubCameras.isMotionDetected(cameraId); }
    /// The camera begins anew, with the bit rate of its settings.
    void resetRecorderBitrate();

    void onServerFrameEvent(EventCustonServerFrame* frame) override;

private:
    void update(float dt);
    void updateRelay(float dt);
    void checkRecorder();
    void followRecorderBitrate();

    /// Whether this device has a camera of its own to show.
    bool isCamera() const { return m_localServer.has_value(); }
    bool isOwnCamera(int cameraId) const { return isCamera() && cameraId == m_cameraId; }

    void ringSiren();
    void controlRelay(const EventCustonServerFrame& frame);
    void controlOwnRelay(const EventCustonServerFrame& frame, RelayCommand command);
    void controlHubRelay(const EventCustonServerFrame& frame, const Json::Value& request);
    /// Who gets a camera's stream through the service.
    std::optional<int> findViewer(int cameraId) const;
    void startRelay(const EventCustonServerFrame& frame);
    static void editHub(const EventCustonServerFrame& frame);
    void leaveIfRemoved(const Json::Value& push) const;
    void takeUploadAddress(const EventCustonServerFrame& frame);
    void hearViewer(const std::string& message);
    void endTalk();

    static inline std::weak_ptr<HubContral> s_instance;

    const int m_cameraId;
    bool m_isRinging;
    float m_recorderClock = 0; // seconds until the next look at the recorder
    float m_talkSilence = 0;   // seconds
    bool m_isTalking = false;

    std::optional<LocalCameraServer> m_localServer; // null while this device is a hub only
    LocalRecordingClient m_directSender;
    std::unique_ptr<RecordingClient> m_relay;                     // null before the first viewer
    std::vector<std::unique_ptr<RecordingClient>> m_formerRelays; // that haven't quite ended
    std::unique_ptr<ConstRecordingClient> m_recorder;             // null when the account has no place for recordings
    RecordingTarget::Place m_recorderPlace{};
    int m_bitrateRatio = 100; // in percent, as the camera has it

    HubCameras m_hubCameras;
};
