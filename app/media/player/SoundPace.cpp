#include "app/media/player/SoundPace.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double MAX_LEAD = 10;         // seconds; beyond it the two have nothing to do with each other
constexpr double MEMORY = 0.7943282347; // a lead counts a hundredth after 20 blocks
constexpr int BLOCKS_TO_WATCH = 20;     // before the average says something
constexpr double TOLERANCE = 0.03;      // seconds, which nobody notices
constexpr int MAX_PERCENT = 10;

} // namespace

int SoundPace::getLength(int samples, int sampleRate, double lead) {
    if (std::isnan(lead) || std::abs(lead) >= MAX_LEAD) {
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
