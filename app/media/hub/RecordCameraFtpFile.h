#pragma once

#include "app/media/serving/FeedThread.h"
#include "app/net/hub/FtpClips.h"

#include <cstdint>
#include <optional>
#include <string>

/// Makes a recording of a clip that a camera of this hub has uploaded, and sends it to the service. A clip that can't
/// be read becomes an event. The clip's file is gone afterwards.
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
    void run();
    /// Gives the seconds that it lasts. Nothing when the clip can't be read or the disk is full; then there is no file.
    std::optional<int> writeRecording(const std::string& path);

    const FtpClip m_clip;
    const std::uintmax_t m_size;
    FeedThread m_thread;
};
