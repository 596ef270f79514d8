#pragma once

/// Keeps the sound with the pictures by playing it a little slower or faster.
class SoundPace {
public:
    /// How many samples should take the place of a block of `samples`. `lead` tells by how many seconds the block would
    /// be heard too early; NaN without pictures.
    int getLength(int samples, int sampleRate, double lead);

private:
    double m_sum = 0; // of the leads, the older the less
    int m_count = 0;
};
