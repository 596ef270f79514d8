#include "app/media/player/SoundPace.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double MEMORY = 0.7943282347; // a lead counts a hundredth after 20 blocks
constexpr int BLOCKS_TO_WATCH = 20;     // before the average says something
constexpr double TOLERANCE = 0.03;      // seconds, which nobody notices
constexpr int MAX_PERCENT = 10;
constexpr double LARGEST_RESERVE = 0.25; // seconds, for what the network delivers unevenly

} // namespace

int SoundPace::getLength(int samples, int sampleRate, double lead, double waiting) {
    // A camera's live sound may always come later than its pictures. To play faster than it comes would only tear it.
    const double surplus = std::max(watchReserve(waiting) - LARGEST_RESERVE, 0.0);
    if (lead > -UNRELATED)
        lead = std::max(lead, -surplus);
    if (std::isnan(lead) || std::abs(lead) >= UNRELATED) {
        *this = {};
        return samples;
    }
    m_sum = lead + MEMORY * m_sum;
    if (m_count < BLOCKS_TO_WATCH) {
        ++m_count;
        return samples;
    }
    if (std::abs(m_sum * (1 - MEMORY)) < TOLERANCE)
        return samples;
    const int length = samples + static_cast<int>(lead * sampleRate);
    return std::clamp(length, samples * (100 - MAX_PERCENT) / 100, samples * (100 + MAX_PERCENT) / 100);
}

/// The least that was waiting for a while.
double SoundPace::watchReserve(double waiting) {
    m_lowest = std::min(m_lowest, waiting);
    const double lowest = std::min(m_lowest, m_lowestBefore);
    if (++m_watched == BLOCKS_TO_WATCH) {
        m_lowestBefore = std::exchange(m_lowest, UNKNOWN);
        m_watched = 0;
    }
    return lowest;
}
