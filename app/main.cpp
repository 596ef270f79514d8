#include "engine/core/Director.h"
#include "engine/platform/Application.h"

#include <glib.h>

#include <algorithm>
#include <charconv>
#include <chrono>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <ctime>
#include <limits>
#include <string_view>

namespace {

/// Ticks the engine without a display, until the process is asked to end.
class TickingApplication : public engine::Application {
public:
    /// Before any thread is started, so that all of them leave the signals to the main loop.
    TickingApplication() {
        sigemptyset(&m_endSignals);
        sigaddset(&m_endSignals, SIGINT);
        sigaddset(&m_endSignals, SIGTERM);
        pthread_sigmask(SIG_BLOCK, &m_endSignals, nullptr);
    }

    void setAnimationInterval(float seconds) override {
        m_interval = std::chrono::duration_cast<SteadyClock::duration>(std::chrono::duration<float>(seconds));
    }

    void run(std::uint32_t frames) {
        engine::Director::getInstance()->startAnimation();

        auto nextTick = SteadyClock::now();
        // The director is gone after the tick that follows its end.
        while (auto* director = engine::Director::getInstanceIfExists()) {
            if (director->getTotalFrames() >= frames || endsBefore(nextTick)) {
                director->end();
            }
            while (g_main_context_iteration(nullptr, FALSE)) { // the platform's own timers
            }
            director->mainLoop();
            // After a stall the ticks go on from now; they are not made up for.
            nextTick = std::max(nextTick + m_interval, SteadyClock::now());
        }
    }

private:
    using SteadyClock = std::chrono::steady_clock;

    /// Waits for a tick; true when the process is to end instead.
    bool endsBefore(SteadyClock::time_point tick) const {
        using namespace std::chrono;
        const auto wait = std::max(duration_cast<nanoseconds>(tick - SteadyClock::now()), nanoseconds(0));
        const auto wholeSeconds = floor<seconds>(wait);
        const timespec timeout{wholeSeconds.count(), (wait - wholeSeconds).count()};
        return sigtimedwait(&m_endSignals, nullptr, &timeout) > 0;
    }

    sigset_t m_endSignals;
    SteadyClock::duration m_interval{};
};

} // namespace

int main(int argc, char** argv) {
    std::uint32_t frames = std::numeric_limits<std::uint32_t>::max();
    if (argc > 1) {
        const std::string_view count = argc == 3 && std::string_view(argv[1]) == "--frames" ? argv[2] : "";
        const auto [end, error] = std::from_chars(count.data(), count.data() + count.size(), frames);
        if (count.empty() || error != std::errc() || end != count.data() + count.size()) {
            std::fprintf(stderr, "usage: %s [--frames N]\n", argv[0]);
            return 2;
        }
    }
    TickingApplication().run(frames);
}
