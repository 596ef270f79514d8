#include "app/zwave/ZWaveMainIcon.h"

#include "app/zwave/ZWaveDeviceModel.h"
#include "app/zwave/ZWaveIconMotionSensorAll.h"
#include "app/zwave/ZWavePages.h"

using namespace engine;

namespace {

constexpr unsigned MOTION_ICON = 8;

const char* findIcon(const std::vector<unsigned>& models) {
    for (const unsigned model : models)
        if (const char* picture = ZWaveDeviceModel::getIcon(model))
            return picture;
    return nullptr;
}

} // namespace

std::vector<ui::Widget*> ZWaveMainIcon::createIconList(std::set<unsigned>& asked) {
    std::vector<ui::Widget*> icons;
    for (const ZWaveData::t_ZWaveDevice& device : ZWaveData::getInstance()->getDevices()) {
        ZWaveMainIcon* icon = createByDevice(device.id);
        if (!icon)
            continue;
        icons.push_back(icon);
        if (asked.insert(device.id).second)
            icon->askDevice();
    }
    return icons;
}

ZWaveMainIcon* ZWaveMainIcon::createByDevice(unsigned deviceId) {
    const ZWaveData::t_ZWaveDevice device = ZWaveData::getInstance()->getDevice(deviceId);
    if (device.icon == MOTION_ICON)
        return ZWaveIconMotionSensorAll::create(static_cast<int>(deviceId));
    const char* picture = findIcon(device.models);
    if (!picture)
        return nullptr;
    auto icon = makeRef<ZWaveMainIcon>();
    return icon->init(device, picture) ? icon.autorelease() : nullptr;
}

bool ZWaveMainIcon::init(const ZWaveData::t_ZWaveDevice& device, const std::string& picture) {
    if (!MainIconImage::init())
        return false;
    m_node = ZWaveNode(device);
    loadLayout(device.name, picture);
    setClickCallback([id = device.id](Ref*) { openZWaveDevice(id); });
    return true;
}
