#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <map>
#include <mutex>
#include <string>

/// Sends finished recordings to the service: a notice, then, once the service has accepted it, the file in pieces.
class RecordingUploads {
public:
    /// Waits for the service and the network, so it belongs on a thread of the caller's own. The file may go
    /// afterwards.
    void upload(const std::string& path, int cameraId, std::int64_t startTime, std::int64_t endTime);
    /// The service's answer to a notice. Any thread.
    void setAccepted(int fileId, bool accepted);
    /// Breaks off all uploads, for good. Any thread.
    void stop();

private:
    enum class Verdict { WAITING, ACCEPTED, REFUSED };

    std::uint16_t begin();
    bool waitForAcceptance(std::uint16_t fileId);
    void end(std::uint16_t fileId);

    std::mutex m_mutex;
    std::condition_variable m_answered;
    std::map<int, Verdict> m_pending; // by file id; guarded by m_mutex, as is the next
    std::uint16_t m_nextId = 1;
    std::atomic<bool> m_isStopped = false;
};
