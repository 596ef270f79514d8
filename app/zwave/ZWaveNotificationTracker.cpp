#include "app/zwave/ZWaveNotificationTracker.h"

namespace {
constexpr int TYPE_INDEX = 0;
constexpr int LEVEL_INDEX = 1;
constexpr int FIRST_NOTIFICATION_INDEX = 3;
} // namespace

std::optional<ZWaveNotificationTracker::Alarm> ZWaveNotificationTracker::take(int index, unsigned value) {
    if (index == TYPE_INDEX) {
        m_type = value;
        m_hasType = true;
        return std::nullopt;
    }
    if (index == LEVEL_INDEX) {
        m_level = value;
        m_hasLevel = true;
    }
    if (!m_hasType || !m_hasLevel)
        return std::nullopt;
    const bool isAlarm = m_type != 0 || m_level != 0;
    if (index == LEVEL_INDEX && isAlarm)
        return Alarm{false, 0, m_level};
    if (index >= FIRST_NOTIFICATION_INDEX && !isAlarm)
        return Alarm{true, static_cast<unsigned>(index - FIRST_NOTIFICATION_INDEX), value};
    return std::nullopt;
}
