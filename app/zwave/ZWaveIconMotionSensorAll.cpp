#include "app/zwave/ZWaveIconMotionSensorAll.h"

#include "app/foundation/JsonHelpers.h"

using namespace engine;

namespace {

constexpr char MOTION_IMAGE[] = "main_icon/main_icon_motion.png";
constexpr char STOP_IMAGE[] = "main_icon/main_icon_stop.png";

constexpr ZWaveAddress SENSOR_ADDRESS{1, BINARY_SENSOR, 0};
constexpr ZWaveAddress ALARM_TYPE_ADDRESS{1, NOTIFICATION, 0};
constexpr ZWaveAddress ALARM_LEVEL_ADDRESS{1, NOTIFICATION, 1};
constexpr ZWaveAddress MOTION_ADDRESS{1, NOTIFICATION, 10};

constexpr unsigned ACCESS_CONTROL = 6; // a type of notification: doors
constexpr unsigned UNKNOWN_EVENT = 254;

/// Where the sensor keeps its state.
std::optional<ZWaveAddress> findSource(const MYJson::Value& parameters) {
    const auto has = [&parameters](const ZWaveAddress& address) {
        return ZWaveData::hasClassValue(parameters, address);
    };
    if (has(ALARM_TYPE_ADDRESS) && has(ALARM_LEVEL_ADDRESS)) {
        const auto read = [&parameters](const ZWaveAddress& address) {
            return jsonUint(ZWaveData::getClassValue(parameters, address));
        };
        if (read(ALARM_TYPE_ADDRESS) != 0 || read(ALARM_LEVEL_ADDRESS) != 0)
            return ALARM_LEVEL_ADDRESS;
        return has(MOTION_ADDRESS) ? std::optional(MOTION_ADDRESS) : std::nullopt;
    }
    return has(SENSOR_ADDRESS) ? std::optional(SENSOR_ADDRESS) : std::nullopt;
}

} // namespace

ZWaveIconMotionSensorAll* ZWaveIconMotionSensorAll::create(int deviceId) {
    const ZWaveData::t_ZWaveDevice device = ZWaveData::getInstance()->getDevice(static_cast<unsigned>(deviceId));
    auto icon = makeRef<ZWaveIconMotionSensorAll>();
    if (!icon->init(device, STOP_IMAGE))
        return nullptr;
    icon->loadDevice(device);
    return icon.autorelease();
}

void ZWaveIconMotionSensorAll::loadDevice(const ZWaveData::t_ZWaveDevice& device) {
    m_source = findSource(device.parameters);
    if (m_source)
        showMotion(jsonUint(ZWaveData::getClassValue(device.parameters, *m_source)) != 0);
}

void ZWaveIconMotionSensorAll::askDevice() {
    if (m_source)
        getNode().askValue(*m_source);
}

void ZWaveIconMotionSensorAll::onEnter() {
    ZWaveMainIcon::onEnter();
    ovq::EventCustonListenerManager::getInstance()->addListener(this);
}

void ZWaveIconMotionSensorAll::onExit() {
    ovq::EventCustonListenerManager::getInstance()->removeListener(this);
    ZWaveMainIcon::onExit();
}

void ZWaveIconMotionSensorAll::onServerFrameEvent(EventCustonServerFrame* /*frame*/) {
    const auto& report = ZWaveData::getInstance()->getReport();
    if (!report || !getNode().hasSent(*report))
        return;
    if (report->address == SENSOR_ADDRESS)
        showMotion(jsonUint(report->value) != 0);
    else if (report->address.classId == NOTIFICATION)
        takeNotification(report->address.index, jsonUint(report->value));
}

void ZWaveIconMotionSensorAll::takeNotification(int index, unsigned value) {
    const auto alarm = m_notifications.take(index, value);
    if (!alarm || (alarm->isNotification && (alarm->type == ACCESS_CONTROL || alarm->value == UNKNOWN_EVENT)))
        return;
    showMotion(alarm->value != 0);
    m_notifications.startAnew();
}

void ZWaveIconMotionSensorAll::showMotion(bool moves) {
    if (moves == m_moves)
        return;
    m_moves = moves;
    showPicture(moves ? MOTION_IMAGE : STOP_IMAGE);
}
