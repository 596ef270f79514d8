#include "app/zwave/ZWavePages.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/GlobalMethod.h"
#include "app/zwave/ZWaveControllerList.h"
#include "app/zwave/ZWaveControllerSettings.h"
#include "app/zwave/ZWaveDeviceSettings.h"
#include "app/zwave/ZWaveDeviceView.h"

void openZWaveControllers() {
    GlobalMethod::loadMainPart(ZWaveControllerList::create(VisibleSize), PageId::ZWAVE_CONTROLLERS);
}

void openZWaveController(unsigned addrId, unsigned homeId) {
    GlobalMethod::loadMainPart(ZWaveControllerSettings::create(VisibleSize, addrId, homeId), PageId::ZWAVE_CONTROLLER);
}

void openZWaveDevice(unsigned deviceId) {
    GlobalMethod::loadMainPart(ZWaveDeviceView::create(VisibleSize, deviceId), PageId::ZWAVE_DEVICE);
}

void openZWaveDeviceSettings(unsigned deviceId) {
    GlobalMethod::loadMainPart(ZWaveDeviceSettings::create(VisibleSize, deviceId), PageId::ZWAVE_DEVICE_SETTINGS);
}
