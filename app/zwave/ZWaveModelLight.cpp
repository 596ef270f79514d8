#include "app/zwave/ZWaveModelLight.h"

#include "engine/ui/ImageView.h"

using namespace engine;

bool ZWaveModelLight::init() {
    return ZWaveSwitchModel::init(LOOK, "zwave_device/zwave_device_light.png", "ON", "OFF");
}

void ZWaveModelLight::showState(bool isOn) {
    m_picture->setColor(isOn ? Color3B::YELLOW : Color3B::WHITE);
}
