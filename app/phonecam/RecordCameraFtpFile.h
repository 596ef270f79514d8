#pragma once

#include <atomic>
#include <cstdint>
#include <string>

/// Makes a camera's clip into a recording and uploads it, in a thread of its own.
class RecordCameraFtpFile {
public:
    /// `startTime` in milliseconds since 1970.
    RecordCameraFtpFile(std::string path, int cameraId, std::int64_t startTime);

    void start();
    /// This object must live until the job has ended.
    bool isRunning() const { return m_running; }

private:
    std::atomic<bool> m_running = false;
};
