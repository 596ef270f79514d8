#include "engine/core/Log.h"

#include "engine/platform/Clock.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <mutex>

namespace engine {

namespace {

constexpr std::size_t MAX_MESSAGE_LENGTH = 16380;

std::mutex s_sinkMutex;
LogSink* s_sink = nullptr; // guarded by s_sinkMutex

} // namespace

void log(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    logWithArgs(format, arguments);
    va_end(arguments);
}

void logWithArgs(const char* format, va_list arguments) {
    char message[MAX_MESSAGE_LENGTH + 2];
    const int formatted = std::vsnprintf(message, MAX_MESSAGE_LENGTH + 1, format, arguments);
    if (formatted < 0)
        return;
    const std::size_t length = std::min<std::size_t>(formatted, MAX_MESSAGE_LENGTH);
    message[length] = '\n';
    message[length + 1] = '\0';

    const auto now = Clock::getInstance().now();
    const auto second = std::chrono::floor<std::chrono::seconds>(now);
    const std::time_t calendarTime = std::chrono::system_clock::to_time_t(second);
    std::tm localTime{};
    localtime_r(&calendarTime, &localTime);
    char date[32];
    std::strftime(date, sizeof date, "%Y-%m-%d %H:%M:%S", &localTime);

    // One call for the whole line: the stream is locked during a call, so lines of several threads don't mix.
    std::printf("%s.%d %s", date, static_cast<int>((now - second).count()), message);
    std::fflush(stdout);

    std::lock_guard lock(s_sinkMutex);
    if (s_sink)
        s_sink->log(message);
}

void setLogSink(LogSink* sink) {
    std::lock_guard lock(s_sinkMutex);
    s_sink = sink;
}

} // namespace engine
