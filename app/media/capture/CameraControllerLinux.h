#pragma once

#include "app/media/capture/CameraController.h"
#include "app/media/capture/detection/AudioDetecter.h"
#include "app/media/capture/detection/VideoDetecter.h"
#include "app/media/capture/encoding/FFmpegEncoder.h"
#include "app/media/capture/encoding/H264Encoder.h"
#include "app/media/capture/source/CameraDevices.h"
#include "app/media/capture/source/CaptureThread.h"
#include "app/media/capture/source/NightLight.h"

#include <atomic>
#include <chrono>
#include <functional>
#include <map>

/// Cameras by V4L2, encoders by FFmpeg.
class CameraControllerLinux : public CameraController {
public:
    using DeviceSearch = std::function<std::vector<CameraDevice>()>;

    CameraControllerLinux(DeviceSearch findDevices, std::unique_ptr<AudioController> audio);
    ~CameraControllerLinux() override;

    void start() override;
    void stop() override;
    bool isFilming() const override;

    void pushAudioData(const std::string& data, AudioController::Coding coding) override;
    void cleanAudioData() override { m_audio->cleanAudioData(); }
    AudioController* getAudioController() override { return m_audio.get(); }
    void turnOnCameraAudio() override;
    void turnOffCameraAudio() override;

    FFmpegEncoder* getFFmpegEncoder() override { return &m_units; }
    bool findNewCameras() override;
    std::vector<std::string> getCameraNames() const override;
    std::vector<std::string> getCameraResolutionsByName(const std::string& name) const override;
    void selectCameraByName(const std::string& name) override { m_camera = name; }
    bool selectResolution(const std::string& resolution) override;
    void selectBitRate(int bitrate) override { m_bitrate = bitrate; }
    void selectFrameRate(int frameRate) override { m_format.frameRate = frameRate; }
    void updateBitrate(int bitrate) override;
    void updateBitrateRatio(float ratio) override;

    void turnOnVideoDetection() override { m_videoDetecter.getAlarm().turnOn(); }
    void turnOffVideoDetection() override { m_videoDetecter.getAlarm().turnOff(); }
    void setVideoDetectionSensitivity(int sensitivity) override { m_videoDetecter.setSensitivity(sensitivity); }
    void setVideoDetectionSensitivityRatio(int ratio) override { m_videoDetecter.setSensitivityRatio(ratio); }
    void setVideoDetectionDelayTime(int seconds) override { m_videoDetecter.getAlarm().setDelayTime(seconds); }
    void turnOnAudioDetection() override { m_audioDetecter.turnOn(); }
    void turnOffAudioDetection() override { m_audioDetecter.turnOff(); }
    void setAudioDetectionSensitivity(int sensitivity) override { m_audioDetecter.setSensitivity(sensitivity); }
    void setAudioDetectionSensitivityRatio(int ratio) override { m_audioDetecter.setSensitivityRatio(ratio); }
    void setAudioDetectionDelayTime(int seconds) override { m_audioDetecter.setDelayTime(seconds); }

    void torchInNight(bool isOn) override { m_light.setAutomatic(isOn); }
    void turnOnLEDLight() override { m_light.turn(true); }
    void turnOffLEDLight() override { m_light.turn(false); }
    bool getLEDLightOnOff() const override { return m_light.isOn(); }

private:
    using Clock = std::chrono::steady_clock;

    void startCamera();
    /// The camera's thread.
    void takePicture(const AVFrame& picture);

    const DeviceSearch m_findDevices;
    std::vector<CameraDevice> m_devices;
    std::map<std::string, CameraDevice> m_cameras; // by their names
    std::string m_camera = "Back Camera";
    std::string m_resolution; // as it was selected
    CaptureSource::Format m_format;
    std::atomic<int> m_bitrate = 131'072;
    std::atomic<float> m_bitrateRatio = 1; // what the recordings' way into the cloud can carry of it
    bool m_isRunning = false;
    bool m_hears = true;
    Clock::time_point m_startTime;
    std::atomic<Clock::time_point> m_lastPicture{}; // since then

    H264Encoder m_encoder;
    FFmpegEncoder m_units;
    VideoDetecter m_videoDetecter;
    AudioDetecter m_audioDetecter;
    NightLight m_light;

    // Whose threads use all of the above
    const std::unique_ptr<AudioController> m_audio;
    std::unique_ptr<CaptureSource> m_source;
    CaptureThread m_detection;
};
