#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <vector>

/// Of a tone that sounds for a tenth of a second at least, in hertz; 0 without one.
inline int pitchOf(const std::vector<std::int16_t>& heard, int sampleRate) {
    const int length = sampleRate / 10;
    const auto start = std::ranges::find_if(heard, [](std::int16_t sample) { return std::abs(sample) > 2000; });
    if (heard.end() - start < length)
        return 0;
    int rises = 0;
    for (auto sample = start + 1; sample != start + length; ++sample)
        rises += sample[-1] < 0 && *sample >= 0 ? 1 : 0;
    return rises * 10;
}
