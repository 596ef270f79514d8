#pragma once

#include "app/media/serving/FeedThread.h"
#include "app/net/hub/FtpClips.h"

#include <cstdint>
#include <string>
#include <vector>

/// Makes recordings of a clip that a camera of this hub has uploaded, one for each minute or less, and sends them to
/// the service. A clip that can't be read becomes an event. The clip's file is gone afterwards.
class RecordCameraFtpFile {
public:
    /// Each clip is worked on by a thread of its own, until the service has it or the program ends. When too many wait,
    /// as in a long time without a connection, the next become events. Any thread.
    static void record(const std::string& path, int cameraId, std::int64_t endTime, int session);

    explicit RecordCameraFtpFile(FtpClip clip);

    void start();
    bool isFinished() const { return !m_thread.isRunning(); }
    /// Of the clip, in bytes.
    std::uintmax_t getSize() const { return m_size; }

private:
    struct Recording {
        std::string path;
        std::int64_t start = 0; // in the clip, in milliseconds, as is the next one
        std::int64_t end = 0;
    };

    void run();
    /// False when the clip can't be read or the disk is full. Adds those that were written until then.
    bool writeRecordings(std::vector<Recording>& recordings) const;

    const FtpClip m_clip;
    const std::uintmax_t m_size;
    FeedThread m_thread;
};
