#include "bench/support/Median.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

#include <X11/Xlib.h>
#include <X11/Xutil.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdint>
#include <fstream>
#include <string>
#include <thread>

// The program as people start it. Run with tests/support/with-display.

namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

class Process {
public:
    explicit Process(const char* path) : m_id(::fork()) {
        if (m_id == 0) {
            ::execl(path, path, nullptr);
            ::_exit(127);
        }
    }
    ~Process() {
        ::kill(m_id, SIGTERM);
        ::waitpid(m_id, nullptr, 0);
    }
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    /// Of all its threads, in seconds.
    double getProcessorTime() const {
        std::ifstream file("/proc/" + std::to_string(m_id) + "/stat");
        std::string column;
        for (int i = 1; i < 14; ++i) // the program's name holds no blank
            file >> column;
        double user = 0;
        double system = 0;
        file >> user >> system;
        return (user + system) / static_cast<double>(::sysconf(_SC_CLK_TCK));
    }

private:
    pid_t m_id;
};

/// The middle of the window, which lies in the display's corner as there is no window manager.
class Screen {
public:
    /// Windows are black or nearly white before their first picture.
    bool hasPicture() const {
        const std::uint32_t color = readMiddle() & 0xffffff;
        const auto isWhite = [color](int shift) { return (color >> shift & 0xff) > 0xf0; };
        return color != 0 && !(isWhite(0) && isWhite(8) && isWhite(16));
    }

private:
    std::uint32_t readMiddle() const {
        XImage* image = XGetImage(m_display, DefaultRootWindow(m_display), 187, 333, 1, 1, AllPlanes, ZPixmap);
        const auto color = static_cast<std::uint32_t>(XGetPixel(image, 0, 0));
        XDestroyImage(image);
        return color;
    }

    Display* m_display = XOpenDisplay(nullptr); // for good: the server starts anew after its last client
};

/// In milliseconds.
double timeToPicture(const char* program) {
    static const Screen screen;
    while (screen.hasPicture()) // of the program before
        std::this_thread::sleep_for(1ms);
    const auto start = Clock::now();
    const Process process(program);
    while (!screen.hasPicture())
        std::this_thread::sleep_for(500us);
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

/// A user who has started the program before.
const TemporaryHome& home() {
    static const TemporaryHome home;
    ::setenv("BRINDLEMAR_RESOURCES", RESOURCES, 1);
    static const double firstStart = timeToPicture(BRINDLEMAR_PROGRAM);
    benchmark::DoNotOptimize(firstStart);
    return home;
}

/// `extra_ms` is what the program takes longer than an empty window.
void startToFirstPicture(benchmark::State& state) {
    home();
    std::vector<double> programTimes;
    std::vector<double> windowTimes;
    for ([[maybe_unused]] auto pass : state) {
        windowTimes.push_back(timeToPicture(EMPTY_WINDOW));
        programTimes.push_back(timeToPicture(BRINDLEMAR_PROGRAM));
        state.SetIterationTime(programTimes.back() / 1000);
    }
    const double windowTime = median(windowTimes);
    const double programTime = median(programTimes);
    state.counters["window_ms"] = windowTime;
    state.counters["program_ms"] = programTime;
    state.counters["extra_ms"] = programTime - windowTime;
}
BENCHMARK(startToFirstPicture)->UseManualTime()->Iterations(11)->Unit(benchmark::kMillisecond);

/// `core_percent` is the share of one core that the program takes on its first screen while nothing happens, without
/// the software rasteriser.
void firstScreenAtRest(benchmark::State& state) {
    home();
    ::setenv("GALLIUM_NOOP", "1", 1);
    const Process program(BRINDLEMAR_PROGRAM);
    ::unsetenv("GALLIUM_NOOP");
    std::this_thread::sleep_for(4s);
    const double before = program.getProcessorTime();
    const auto start = Clock::now();
    for ([[maybe_unused]] auto pass : state)
        std::this_thread::sleep_for(5s);
    const double seconds = std::chrono::duration<double>(Clock::now() - start).count();
    state.counters["core_percent"] = 100 * (program.getProcessorTime() - before) / seconds;
}
BENCHMARK(firstScreenAtRest)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
