#pragma once

#include <cstdint>
#include <string>

/// Makes a camera's clip into a recording and uploads it, in a thread of its own.
class RecordCameraFtpFile {
public:
    /// The clip ended at `endTime`, in milliseconds since 1970. Any thread.
    static void record(const std::string& path, int cameraId, std::int64_t endTime);
};
