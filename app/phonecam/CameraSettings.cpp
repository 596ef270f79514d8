#include "app/phonecam/CameraSettings.h"

#include "app/foundation/Bitrates.h"
#include "app/foundation/JsonHelpers.h"
#include "app/foundation/StringHelpers.h"
#include "app/media/capture/CameraController.h"
#include "app/net/CameraData.h"

#include <cstdlib>
#include <string>
#include <vector>

namespace {

constexpr int KBIT = 1024;

void selectDetections(const MYJson::Value& parameters, CameraController& controller) {
    const int mode = jsonInt(parameters, "alarm_mode");
    if (mode == ALARM_BY_MOTION || mode == ALARM_BY_BOTH || mode == ALARM_BY_PEOPLE)
        controller.turnOnVideoDetection();
    else
        controller.turnOffVideoDetection();
    if (mode == ALARM_BY_SOUND || mode == ALARM_BY_BOTH)
        controller.turnOnAudioDetection();
    else
        controller.turnOffAudioDetection();
    controller.setAudioDetectionSensitivity(jsonInt(parameters, "sound_sensitivity"));
    controller.setVideoDetectionSensitivity(jsonInt(parameters, "motion_sensitivity"));
}

/// What the user chose for one of the cameras, "back" or "front".
void selectChosenFormat(const MYJson::Value& parameters, const std::string& side, CameraController& controller) {
    const std::string size = jsonText(parameters, (side + "_video_size").c_str());
    if (!size.empty())
        controller.selectResolution(size);

    const std::string bitrate = side + "_video_bitrate";
    const std::vector<int> bitrates = bitratesForResolution(size);
    if (parameters.isMember(bitrate) && !bitrates.empty()) {
        const auto index = static_cast<std::size_t>(jsonInt(parameters, bitrate.c_str()));
        const std::size_t usual = side == "back" || bitrates.size() == 1 ? 0 : 1;
        controller.selectBitRate(bitrates[index < bitrates.size() ? index : usual] * KBIT);
    }

    const std::string frameRate = side + "_video_framerate";
    if (parameters.isMember(frameRate))
        controller.selectFrameRate(jsonInt(parameters, frameRate.c_str()) + 1);
}

void selectAutomaticFormat(const MYJson::Value& parameters, const std::string& side, CameraController& controller) {
    constexpr long GREATEST_HEIGHT = 720;
    constexpr int FRAME_RATE = 10;
    constexpr int BITRATES[] = {128 * KBIT, 384 * KBIT, 1024 * KBIT};

    for (const MYJson::Value& entry : jsonMember(parameters, (side + "VideoSizes").c_str())) {
        const std::string size = jsonText(entry);
        const std::vector<std::string> sides = splitString(size, ":");
        if (sides.size() == 2 && std::strtol(sides[1].c_str(), nullptr, 10) <= GREATEST_HEIGHT) {
            controller.selectResolution(size);
            break;
        }
    }
    controller.selectFrameRate(FRAME_RATE);
    const auto level = static_cast<std::size_t>(jsonInt(parameters, "video_level"));
    if (level < std::size(BITRATES))
        controller.selectBitRate(BITRATES[level]);
}

} // namespace

void applyCameraParameters(const MYJson::Value& parameters, CameraController& controller) {
    const bool isBack = jsonInt(parameters, "use_back_camera") == 1;
    controller.selectCameraByName(isBack ? "Back Camera" : "Front Camera");
    selectDetections(parameters, controller);
    const std::string side = isBack ? "back" : "front";
    if (jsonInt(parameters, "video_bandwidth") != 0)
        selectChosenFormat(parameters, side, controller);
    else
        selectAutomaticFormat(parameters, side, controller);
}
