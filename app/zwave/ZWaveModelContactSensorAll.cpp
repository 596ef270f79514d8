#include "app/zwave/ZWaveModelContactSensorAll.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/Text.h"

using namespace engine;

namespace {

constexpr ZWaveAddress BASIC_ADDRESS{1, BASIC, 0};
constexpr ZWaveAddress SENSOR_ADDRESS{1, BINARY_SENSOR, 0};
constexpr ZWaveAddress NOTIFICATION_ADDRESS{1, NOTIFICATION, 9};

constexpr unsigned BASIC_OFF = 0;
constexpr unsigned BASIC_ON = 255;
constexpr unsigned ACCESS_CONTROL = 6; // a type of notification
constexpr unsigned OPENED = 22;
constexpr unsigned CLOSED = 23;

/// Where the device keeps its state; null when it has none that is known.
const ZWaveAddress* findSource(const MYJson::Value& parameters) {
    for (const ZWaveAddress* address : {&NOTIFICATION_ADDRESS, &SENSOR_ADDRESS, &BASIC_ADDRESS})
        if (ZWaveData::hasClassValue(parameters, *address))
            return address;
    return nullptr;
}

} // namespace

bool ZWaveModelContactSensorAll::init() {
    if (!ZWaveDeviceModel::init(200))
        return false;
    const float middle = getContentSize().width / 2;
    m_picture = ui::ImageView::create("zwave_device/zwave_device_sensor_close.png");
    m_picture->setPosition(Vec2(middle, 130));
    addChild(m_picture);
    m_state = addLabel(*this, "", 24, {middle, 30});
    return true;
}

void ZWaveModelContactSensorAll::loadDevice(const ZWaveData::t_ZWaveDevice& device) {
    if (const ZWaveAddress* source = findSource(device.parameters)) {
        getNode().askValue(*source);
        takeValue(*source, ZWaveData::getClassValue(device.parameters, *source));
    }
    updateView();
}

void ZWaveModelContactSensorAll::takeValue(const ZWaveAddress& address, const MYJson::Value& value) {
    const unsigned number = jsonUint(value);
    if (address == SENSOR_ADDRESS)
        m_isOpen = number != 0;
    else if (address == BASIC_ADDRESS && (number == BASIC_OFF || number == BASIC_ON))
        m_isOpen = number == BASIC_ON;
    else if (address == NOTIFICATION_ADDRESS && (number == OPENED || number == CLOSED))
        m_isOpen = number == OPENED;
}

void ZWaveModelContactSensorAll::onReport(const ZWaveReport& report) {
    if (report.address.classId == NOTIFICATION) {
        takeNotification(report.address.index, jsonUint(report.value));
    } else if (report.address == SENSOR_ADDRESS || report.address == BASIC_ADDRESS) {
        takeValue(report.address, report.value);
        updateView();
    }
}

void ZWaveModelContactSensorAll::takeNotification(int index, unsigned value) {
    const auto alarm = m_notifications.take(index, value);
    if (!alarm)
        return;
    if (!alarm->isNotification)
        m_isOpen = alarm->value != 0;
    else if (alarm->type == ACCESS_CONTROL && (alarm->value == OPENED || alarm->value == CLOSED))
        m_isOpen = alarm->value == OPENED;
    else
        return;
    updateView();
}

void ZWaveModelContactSensorAll::updateView() {
    m_picture->loadImage(m_isOpen ? "zwave_device/zwave_device_sensor_open.png"
                                  : "zwave_device/zwave_device_sensor_close.png");
    m_state->setString(m_isOpen ? "Open" : "Close");
    m_notifications.startAnew();
}
