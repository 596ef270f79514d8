#include "app/media/capture/detection/AudioDetecter.h"

#include "app/media/capture/detection/DetectReport.h"

using namespace std::chrono_literals;

void AudioDetecter::process(int level) {
    const std::lock_guard lock(m_mutex);
    if (!m_isOn)
        return;
    if (m_state == State::LEARNING)
        learn(level);
    else
        follow(level);
}

void AudioDetecter::learn(int level) {
    constexpr int LEVELS = 20;
    if (m_learned < LEVELS) {
        m_sum += level;
        ++m_learned;
        return;
    }
    m_baseline = m_sum / LEVELS;
    m_lastMinimum = m_clock();
    m_state = State::ARMED;
}

void AudioDetecter::follow(int level) {
    const auto now = m_clock();
    if (m_state == State::ALARM) {
        if (level < getThreshold() && now - *m_lastAlarm >= m_delay) {
            m_state = State::ARMED;
            DetectReport::getInstance()->setSound(false);
        }
        return;
    }

    if (level < m_baseline) {
        m_baseline = level;
        m_lastMinimum = now;
    }
    if (now - m_lastMinimum > 1s)
        ++m_baseline;
    if ((m_lastAlarm && now - *m_lastAlarm < 10s) || level < getThreshold())
        return;
    m_lastAlarm = now;
    m_state = State::ALARM;
    DetectReport::getInstance()->setSound(true);
}

void AudioDetecter::setSensitivity(int sensitivity) {
    const std::lock_guard lock(m_mutex);
    m_distance = 10 - sensitivity;
}

void AudioDetecter::setSensitivityRatio(int ratio) {
    const std::lock_guard lock(m_mutex);
    m_ratio = ratio;
}

void AudioDetecter::setDelayTime(int seconds) {
    const std::lock_guard lock(m_mutex);
    m_delay = std::chrono::seconds(seconds);
}

void AudioDetecter::turn(bool isOn) {
    const std::lock_guard lock(m_mutex);
    m_isOn = isOn;
    m_state = State::LEARNING;
    m_learned = m_sum = 0;
    DetectReport::getInstance()->clearSound();
}
