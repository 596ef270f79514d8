#pragma once

#include "app/media/sound/AudioController.h"

#include <memory>
#include <string>
#include <vector>

class FFmpegEncoder;

/// Makes this device a camera: captures pictures and sound, encodes them for the `CameraServer`, and watches for
/// movement, people and noise. Its picture to show is the `CameraSnapshot`. Main thread only, unless noted.
class CameraController {
public:
    /// For this machine's cameras.
    static std::unique_ptr<CameraController> create();
    /// The one that exists, or null.
    static CameraController* getInstance() { return s_instance; }

    CameraController(const CameraController&) = delete;
    CameraController& operator=(const CameraController&) = delete;
    virtual ~CameraController() {
        if (s_instance == this)
            s_instance = nullptr;
    }

    /// Both do nothing the second time. What was selected counts from the next start.
    virtual void start() = 0;
    virtual void stop() = 0;
    /// Whether pictures come: not while it's off, nor from a camera that has fallen silent.
    virtual bool isFilming() const = 0;

    // ---- Sound

    /// Plays what a viewer says.
    virtual void pushAudioData(const std::string& data, AudioController::Coding coding) = 0;
    virtual void cleanAudioData() = 0;
    virtual AudioController* getAudioController() = 0;
    /// Off: captured sound is neither sent nor watched.
    virtual void turnOnCameraAudio() = 0;
    virtual void turnOffCameraAudio() = 0;

    // ---- Pictures

    /// Has the stream's figures.
    virtual FFmpegEncoder* getFFmpegEncoder() = 0;
    /// Looks for cameras while there is none, or it gives no pictures. True when there are others than before: they
    /// count from the next start.
    virtual bool findNewCameras() = 0;
    /// "Back Camera" and "Front Camera", which may be the same, or nothing.
    virtual std::vector<std::string> getCameraNames() const = 0;
    /// Of "640:480", "1280:720" and "1920:1080" those that the camera has.
    virtual std::vector<std::string> getCameraResolutionsByName(const std::string& name) const = 0;
    virtual void selectCameraByName(const std::string& name) = 0;
    /// False when it is selected already.
    virtual bool selectResolution(const std::string& resolution) = 0;
    /// In bits a second.
    virtual void selectBitRate(int bitrate) = 0;
    /// In pictures a second.
    virtual void selectFrameRate(int frameRate) = 0;
    /// At once, until the next start; 0 for the selected one, or what the ratio leaves of it. Any thread.
    virtual void updateBitrate(int bitrate) = 0;
    /// Likewise, as a part of the selected one: above 0.2, and at most 1.
    virtual void updateBitrateRatio(float ratio) = 0;

    // ---- Detection. Sensitivities go from 1 to 10, delays are in seconds.

    virtual void turnOnVideoDetection() = 0;
    virtual void turnOffVideoDetection() = 0;
    virtual void setVideoDetectionSensitivity(int sensitivity) = 0;
    virtual void setVideoDetectionSensitivityRatio(int ratio) = 0;
    virtual void setVideoDetectionDelayTime(int seconds) = 0;
    virtual void turnOnAudioDetection() = 0;
    virtual void turnOffAudioDetection() = 0;
    virtual void setAudioDetectionSensitivity(int sensitivity) = 0;
    virtual void setAudioDetectionSensitivityRatio(int ratio) = 0;
    virtual void setAudioDetectionDelayTime(int seconds) = 0;

    // ---- The light beside the camera. `isTorchAvailable` tells whether there is one.

    /// Whether the light goes on by itself in the dark.
    virtual void torchInNight(bool isOn) = 0;
    virtual void turnOnLEDLight() = 0;
    virtual void turnOffLEDLight() = 0;
    virtual bool getLEDLightOnOff() const = 0;

protected:
    CameraController() { s_instance = this; }

private:
    static inline CameraController* s_instance = nullptr;
};
