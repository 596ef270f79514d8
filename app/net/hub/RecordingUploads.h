#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <cstdio>
#include <map>
#include <mutex>
#include <string>

/// Sends finished recordings to the service: a notice, then, once the service has accepted it, the file in pieces.
/// They take turns: side by side on a slow line, none might be complete before the connection breaks. The newest goes
/// first, for it may be a burglar's.
class RecordingUploads {
public:
    /// Waits for the service and the network, and begins anew when the connection was lost: it belongs on a thread of
    /// the caller's own. The file may go afterwards. False when the service takes no notice. Nothing is sent
    /// once `session` is over.
    bool upload(const std::string& path, int cameraId, std::int64_t startTime, std::int64_t endTime, int session);
    /// The service's answer to a notice. Any thread.
    void setAccepted(int fileId, bool accepted);
    /// The connection has ended. Any thread.
    void onClosed();
    /// Breaks off all uploads, for good. Any thread.
    void stop();

private:
    enum class Verdict { WAITING, ACCEPTED, REFUSED, LOST, UNSENT };

    /// Waiting: the service hasn't answered. Lost: the connection was. Unsent: there is none.
    Verdict uploadOnce(const std::string& notice, std::size_t pieces, std::FILE* file, std::uint64_t turn);
    /// Until it is the highest of those that wait. Ends the caller's former turn, if any. Gives the new one's number.
    std::uint64_t waitForTurn(std::int64_t rank, std::uint64_t former = 0);
    /// Nothing when it has ended before.
    void endTurn(std::uint64_t turn);
    /// With m_mutex locked.
    void beginNextTurn();
    std::uint16_t begin();
    Verdict waitForVerdict(std::uint16_t fileId, std::chrono::seconds limit);
    void pause();
    void end(std::uint16_t fileId);

    std::mutex m_mutex;
    std::condition_variable m_answered;
    std::map<int, Verdict> m_pending; // by file id; guarded by m_mutex, as are the next four
    std::uint16_t m_nextId = 1;
    std::uint64_t m_turn = 0; // the present one; 0 for none
    std::uint64_t m_lastTurn = 0;
    std::map<std::uint64_t, std::int64_t> m_waiting; // turns to come, with their ranks
    std::atomic<bool> m_isStopped = false;
};
