#pragma once

#include <limits>

/// Keeps the sound with the pictures by playing it a little slower or faster.
class SoundPace {
public:
    /// So many seconds beside the pictures, the sound has nothing to do with them.
    static constexpr double UNRELATED = 10;

    /// How many samples should take the place of a block of `samples`. `lead` tells by how many seconds the block would
    /// be heard too early; NaN without pictures. `waiting` is the sound behind the block, in seconds.
    int getLength(int samples, int sampleRate, double lead, double waiting);

private:
    double watchReserve(double waiting);

    double m_sum = 0; // of the leads, the older the less
    int m_count = 0;

    static constexpr double UNKNOWN = std::numeric_limits<double>::infinity();
    double m_lowest = UNKNOWN; // of what was waiting lately
    double m_lowestBefore = UNKNOWN;
    int m_watched = 0; // blocks that `m_lowest` stands for
};
