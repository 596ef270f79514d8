#include "app/media/player/PictureTiming.h"

namespace {

constexpr double LONGEST_DURATION = 10;
constexpr PlayerSeconds TOLERANCE(0.1);
constexpr PlayerSeconds LONGEST_LAG(0.3); // makes up for what networks deliver unevenly

PlayerSeconds getDuration(const PictureTiming::Picture& picture, const PictureTiming::Picture& following) {
    const double duration = following.time - picture.time; // or NaN
    return PlayerSeconds(duration > 0 && duration <= LONGEST_DURATION ? duration : picture.duration);
}

} // namespace

PlayerTime PictureTiming::getDueTime(const Picture& next) const {
    if (!m_current)
        return {};
    const PlayerTime due = m_since + getDuration(*m_current, next);
    const PlayerTime latest = m_arrivals.getTime(next.time) + LONGEST_LAG; // or NaN
    return latest < due ? latest : due;
}

void PictureTiming::advance(const Picture& next, PlayerTime now) {
    m_since = getDueTime(next);
    // After a wait for the network the pictures go on at their usual pace instead of catching up in a burst.
    if (now - m_since > TOLERANCE)
        m_since = now;
    m_current = next;
}

bool PictureTiming::isOver(const Picture& following, PlayerTime now) const {
    return now > getDueTime(following);
}
