#include "app/media/player/PictureQueue.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr std::size_t CAPACITY = 3;

} // namespace

PictureQueue::PictureQueue(PlayerClock& clock, const PlayerClock& arrivals) : m_timing(arrivals), m_clock(clock) {}

void PictureQueue::put(std::shared_ptr<const PlayerPicture> picture, double duration, const std::stop_token& stop) {
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, stop, [this] { return m_entries.size() < CAPACITY; });
        const double time = picture->time;
        m_entries.push_back({std::move(picture), {time, duration}});
    }
    m_changed.notify_all();
}

std::shared_ptr<const PlayerPicture> PictureQueue::take(PlayerTime end, const std::stop_token& stop) {
    std::unique_lock lock(m_mutex);
    while (m_changed.wait_until(lock, stop, end, [this] { return !m_entries.empty(); })) {
        const PlayerTime due = m_timing.getDueTime(m_entries.front().timing);
        m_changed.wait_until(lock, stop, std::min(due, end), [] { return false; });
        const PlayerTime now = playerNow();
        if (stop.stop_requested() || now < due)
            return nullptr;

        const Entry entry = std::move(m_entries.front());
        m_entries.pop_front();
        m_changed.notify_all();
        m_timing.advance(entry.timing, now);
        if (!std::isnan(entry.timing.time))
            m_clock.set(entry.timing.time, now);
        if (m_entries.empty() || !m_timing.isOver(m_entries.front().timing, now))
            return entry.picture;
    }
    return nullptr;
}
