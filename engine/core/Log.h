#pragma once

#include <cstdarg>

namespace engine {

/// Writes a line to standard output: local time, a blank, the message (cut at 16380 bytes). Any thread.
[[gnu::format(printf, 1, 2)]] void log(const char* format, ...);
[[gnu::format(printf, 1, 0)]] void logWithArgs(const char* format, va_list arguments);

/// Is given each message that is logged.
class LogSink {
public:
    /// Takes a message with its newline, without the time. Called on the logging thread; must not log itself.
    virtual void log(const char* message) = 0;

protected:
    ~LogSink() = default;
};

/// Replaces the one sink; null for none. After this returns, the previous sink is no longer in use on any thread.
void setLogSink(LogSink* sink);

} // namespace engine
