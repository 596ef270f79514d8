#include "app/media/capture/stream/BacklogMeter.h"

#include <algorithm>

std::optional<int> BacklogMeter::count(int waitingPictures, std::size_t size, std::int64_t now) {
    constexpr int BACKLOG = 6;
    constexpr std::int64_t PERIOD = 3'000;
    constexpr std::int64_t HOUR = 3'600'000;
    constexpr std::int64_t HIGHEST_BITRATE = 4'194'304;

    if (waitingPictures < BACKLOG) {
        m_backlogStart.reset();
    } else {
        if (!m_backlogStart) {
            m_backlogStart = now;
            m_bytes = 0;
        }
        m_bytes += static_cast<std::int64_t>(size);
    }

    if (m_backlogStart && now - *m_backlogStart > PERIOD) {
        m_backlogStart.reset();
        m_lastReport = now;
        return static_cast<int>(std::min(m_bytes * 8 * 1000 / PERIOD, HIGHEST_BITRATE));
    }
    if (m_lastReport && now - *m_lastReport > HOUR) {
        m_lastReport.reset();
        return 0;
    }
    return std::nullopt;
}
