#include "engine/platform/AccelerometerDispatcher.h"

#include "engine/core/Director.h"
#include "engine/core/EventAcceleration.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/platform/DeviceHost.h"

namespace engine {

AccelerometerDispatcher& AccelerometerDispatcher::getInstance() {
    static AccelerometerDispatcher instance;
    return instance;
}

void AccelerometerDispatcher::setSource(AccelerometerSource* source) {
    if (m_source && m_enabled)
        m_source->setEnabled(false);
    m_source = source;
    if (m_source) {
        m_source->setInterval(m_interval);
        m_source->setEnabled(m_enabled);
    }
}

void AccelerometerDispatcher::setAccelerometerEnabled(bool enabled) {
    m_enabled = enabled;
    if (m_source)
        m_source->setEnabled(enabled);
}

void AccelerometerDispatcher::setAccelerometerInterval(float interval) {
    m_interval = interval;
    if (m_source)
        m_source->setInterval(interval);
}

void AccelerometerDispatcher::accelerometer(const Acceleration& sample) {
    Acceleration turned = sample;
    const DeviceHost* host = Device::getHost();
    switch (host ? host->getInterfaceOrientation() : InterfaceOrientation::PORTRAIT) {
    case InterfaceOrientation::PORTRAIT:
        break;
    case InterfaceOrientation::PORTRAIT_UPSIDE_DOWN:
        turned.x = -sample.y;
        turned.y = -sample.x;
        break;
    case InterfaceOrientation::LANDSCAPE_RIGHT:
        turned.x = -sample.y;
        turned.y = sample.x;
        break;
    case InterfaceOrientation::LANDSCAPE_LEFT:
        turned.x = sample.y;
        turned.y = -sample.x;
        break;
    default:
        log("unknow orientation");
        break;
    }
    EventAcceleration event(turned);
    Director::getInstance()->getEventDispatcher()->dispatchEvent(&event);
}

} // namespace engine
