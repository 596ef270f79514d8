#pragma once

#include "engine/core/Log.h"

#include <mutex>
#include <string>

/// Keeps what the program logs, on any thread.
class LogRecorder : public engine::LogSink {
public:
    LogRecorder() { engine::setLogSink(this); }
    ~LogRecorder() { engine::setLogSink(nullptr); }

    void log(const char* message) override {
        const std::lock_guard lock(m_mutex);
        m_text += message;
    }
    std::string read() {
        const std::lock_guard lock(m_mutex);
        return m_text;
    }

private:
    std::mutex m_mutex;
    std::string m_text;
};
