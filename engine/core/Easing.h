#pragma once

namespace engine {

/// Progress from 0 to 1, fast at first and slow towards the end.
inline float easeOutQuart(float t) {
    const float rest = t - 1;
    return 1 - rest * rest * rest * rest;
}

inline float easeOutQuint(float t) {
    const float rest = t - 1;
    return rest * rest * rest * rest * rest + 1;
}

} // namespace engine
