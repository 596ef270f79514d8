#include "app/zwave/ZWaveModelGarageDoor.h"

#include "engine/ui/ImageView.h"

namespace {
constexpr char CLOSED_IMAGE[] = "zwave_device/zwave_device_garage_door_close.png";
constexpr char OPEN_IMAGE[] = "zwave_device/zwave_device_garage_door_open.png";
} // namespace

bool ZWaveModelGarageDoor::init() {
    return ZWaveSwitchModel::init(LOOK, CLOSED_IMAGE, "Open", "Close");
}

void ZWaveModelGarageDoor::showState(bool isOpen) {
    m_picture->loadImage(isOpen ? OPEN_IMAGE : CLOSED_IMAGE);
}
