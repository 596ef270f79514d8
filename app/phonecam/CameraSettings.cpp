#include "app/phonecam/CameraSettings.h"

#include "app/foundation/Bitrates.h"
#include "app/foundation/NativeProxy.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/capture/CameraController.h"
#include "app/net/CameraData.h"

#include <cstdlib>
#include <string>
#include <tuple>
#include <vector>

namespace {

constexpr int KBIT = 1024;

void selectDetections(const CameraParameters& parameters, CameraController& controller) {
    if (needsPictures(parameters.alarmMode))
        controller.turnOnVideoDetection();
    else
        controller.turnOffVideoDetection();
    if (needsSound(parameters.alarmMode))
        controller.turnOnAudioDetection();
    else
        controller.turnOffAudioDetection();
    controller.setAudioDetectionSensitivity(parameters.soundSensitivity);
    controller.setVideoDetectionSensitivity(parameters.motionSensitivity);
}

/// What the user chose for the lens in use.
void selectChosenFormat(const CameraParameters& parameters, CameraController& controller) {
    const CameraVideoFormat& video = parameters.getVideo();
    const std::string& size = video.size;
    if (!size.empty())
        controller.selectResolution(size);

    const std::vector<int> bitrates = bitratesForResolution(size);
    if (video.bitrate.isKnown() && !bitrates.empty()) {
        const auto index = static_cast<std::size_t>(video.bitrate.get());
        const std::size_t usual = parameters.usesBackCamera || bitrates.size() == 1 ? 0 : 1;
        controller.selectBitRate(bitrates[index < bitrates.size() ? index : usual] * KBIT);
    }

    if (video.frameRate.isKnown())
        controller.selectFrameRate(video.frameRate + 1);
}

void selectAutomaticFormat(const CameraParameters& parameters, CameraController& controller) {
    constexpr long GREATEST_HEIGHT = 720;
    constexpr int FRAME_RATE = 10;
    constexpr int BITRATES[] = {128 * KBIT, 384 * KBIT, 1024 * KBIT};

    const CameraVideoFormat& video = parameters.getVideo();
    for (const std::string& size : video.sizes.get()) {
        const std::vector<std::string> sides = splitString(size, ":");
        if (sides.size() == 2 && std::strtol(sides[1].c_str(), nullptr, 10) <= GREATEST_HEIGHT) {
            controller.selectResolution(size);
            break;
        }
    }
    controller.selectFrameRate(FRAME_RATE);
    const auto level = static_cast<std::size_t>(parameters.videoLevel.get());
    if (level < std::size(BITRATES))
        controller.selectBitRate(BITRATES[level]);
}

} // namespace

void applyCameraParameters(const CameraParameters& parameters, CameraController& controller) {
    controller.selectCameraByName(parameters.usesBackCamera ? "Back Camera" : "Front Camera");
    // The light stands beside the back camera.
    controller.torchInNight(parameters.usesBackCamera && isTorchAvailable() && parameters.torchMode != 1);
    selectDetections(parameters, controller);
    if (parameters.bandwidthMode != 0)
        selectChosenFormat(parameters, controller);
    else
        selectAutomaticFormat(parameters, controller);
}

bool isSameForCamera(const CameraParameters& first, const CameraParameters& second) {
    const auto choices = [](const CameraParameters& parameters) {
        const CameraVideoFormat& video = parameters.getVideo();
        return std::tuple(parameters.usesBackCamera.get(), parameters.torchMode.get(), parameters.hasAudio.get(),
                          parameters.alarmMode.get(), parameters.soundSensitivity.get(),
                          parameters.motionSensitivity.get(), parameters.bandwidthMode.get(),
                          parameters.videoLevel.get(), video.size.get(), video.bitrate.get(), video.frameRate.get());
    };
    return choices(first) == choices(second);
}
