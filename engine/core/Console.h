#pragma once

#include "engine/core/Log.h"

#include <atomic>
#include <mutex>
#include <string>
#include <vector>

namespace engine {

/// Collects the program's log for a debugging client, while it is told to. It lives as long as the director.
class Console final : public LogSink {
public:
    Console();
    ~Console();
    Console(const Console&) = delete;
    Console& operator=(const Console&) = delete;

    /// Whether log messages are kept from now on; off at first. Any thread.
    void setSendDebugStrings(bool send) { m_sendDebugStrings = send; }

    /// Hands over the messages kept so far. Any thread.
    std::vector<std::string> takeDebugStrings();

    void log(const char* message) override;

private:
    std::atomic<bool> m_sendDebugStrings = false;
    std::mutex m_debugStringsMutex;
    std::vector<std::string> m_debugStrings; // guarded by m_debugStringsMutex
};

} // namespace engine
