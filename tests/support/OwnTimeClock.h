#pragma once

#include <chrono>
#include <cstdint>
#include <fstream>

/// For limits on how long a thread is held up: it stands still while the thread could run but has no processor, since a
/// busy machine doesn't make the program slow. The time of one thread only.
struct OwnTimeClock {
    using duration = std::chrono::steady_clock::duration;

    static std::chrono::steady_clock::time_point now() {
        std::uint64_t running = 0; // nanoseconds, as the next
        std::uint64_t ready = 0;   // stays 0 where the system doesn't tell
        std::ifstream("/proc/thread-self/schedstat") >> running >> ready;
        return std::chrono::steady_clock::now() - std::chrono::nanoseconds(ready);
    }
};
