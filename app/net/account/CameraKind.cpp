#include "app/net/account/CameraKind.h"

#include "app/net/account/AccountRecords.h"

namespace {

using LiveSource = CameraKind::LiveSource;

constexpr CameraKind AT_AN_ADDRESS = {
    .liveSource = LiveSource::ADDRESS,
    .isReadByService = true,
};

constexpr CameraKind AT_A_HUB = {
    .liveSource = LiveSource::ADDRESS_WHEN_NEAR,
    .isReadByHub = true,
};

constexpr CameraKind PHONE = {
    .liveSource = LiveSource::OWN_STREAM_WHEN_NEAR,
    .isThisProgram = true,
    .hasSwitch = true,
    .canTalk = true,
    .takesSettings = true,
};

constexpr CameraKind OWN_LINE = {
    .liveSource = LiveSource::OWN_STREAM_WHEN_NEAR,
    .hasSwitch = true,
    .canTalk = true,
    .canTurn = true,
    .hasStorage = true,
    .takesSettings = true,
    .takesCommands = true,
};

constexpr CameraKind UNKNOWN; // newer than this program

} // namespace

const CameraKind& findCameraKind(const CameraRecord& camera) {
    switch (camera.type) {
    case IP_CAMERA:
        return AT_AN_ADDRESS;
    case HUB_CAMERA:
        return AT_A_HUB;
    case OWN_CAMERA: // phones name the sizes of their lenses instead
        return camera.parameters.ownVideo.sizes.isKnown() ? OWN_LINE : PHONE;
    default:
        return UNKNOWN;
    }
}
