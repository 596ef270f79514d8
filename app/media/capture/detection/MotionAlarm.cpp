#include "app/media/capture/detection/MotionAlarm.h"

#include "app/media/capture/detection/DetectReport.h"
#include "app/net/AccountData.h"

using namespace std::chrono_literals;

void MotionAlarm::turn(bool isOn) {
    const std::lock_guard lock(m_mutex);
    m_isOn = isOn;
    m_state = State::BEGINNING;
    m_seeksPeople = false;
    m_lastEvent.reset();
    DetectReport::getInstance()->clearVideo();
}

bool MotionAlarm::isOn() const {
    const std::lock_guard lock(m_mutex);
    return m_isOn;
}

void MotionAlarm::setDelayTime(int seconds) {
    const std::lock_guard lock(m_mutex);
    m_delay = std::chrono::seconds(seconds);
    m_lastEvent.reset();
}

bool MotionAlarm::isSoonAfterEvent(Time now) const {
    return m_lastEvent && now - *m_lastEvent < 30s;
}

bool MotionAlarm::wantsPeople(Time now) const {
    const std::lock_guard lock(m_mutex);
    return m_seeksPeople && !isSoonAfterEvent(now);
}

void MotionAlarm::begin(Time now) {
    m_lastEvent = now;
    m_state = State::EVENT;
    m_seeksPeople = false;
}

void MotionAlarm::foundPeople(Time now) {
    const std::lock_guard lock(m_mutex);
    if (!m_seeksPeople) // any more
        return;
    begin(now);
    DetectReport::getInstance()->setPeople(true);
}

void MotionAlarm::follow(bool isMoving, Time now) {
    const std::lock_guard lock(m_mutex);
    if (!m_isOn)
        return;
    switch (m_state) {
    case State::BEGINNING:
        if (!isMoving)
            m_state = State::ARMED;
        return;
    case State::ARMED:
        if (!isMoving) {
            // Who stands still counts as moving for some seconds: long enough to be found.
            m_seeksPeople = false;
            return;
        }
        if (isAlarmByPeople(AccountData::getInstance()->getCameraData()->getAlarmMode())) {
            m_seeksPeople = true;
        } else if (!isSoonAfterEvent(now)) {
            begin(now);
            DetectReport::getInstance()->setMotion(true);
        }
        return;
    case State::EVENT:
        if (isMoving || (m_lastEvent && now - *m_lastEvent < m_delay))
            return;
        m_seeksPeople = false;
        m_state = State::ARMED;
        DetectReport::getInstance()->setMotion(false);
    }
}
