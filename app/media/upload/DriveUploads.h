#pragma once

#include "engine/platform/Clock.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

/// A recording that has to go to the account's Google Drive. Times are in milliseconds since 1970.
struct DriveFile {
    std::string path;
    int cameraId = 0;
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    int session = 0; // it was made in, see SessionData::getSessionNumber
};

/// Brings recordings to the account's Google Drive and removes the oldest when that gets full, each on a thread of its
/// own, from the first recording on. Any thread may call.
class DriveUploads {
public:
    DriveUploads() = default;
    ~DriveUploads();
    DriveUploads(const DriveUploads&) = delete;
    DriveUploads& operator=(const DriveUploads&) = delete;

    void setAccessToken(const std::string& token);
    void setRefreshToken(const std::string& token);
    /// The first folder stays.
    void setFolderId(const std::string& id);

    /// Takes over the file. When too many wait, an old one vanishes, of the camera that has most of them.
    void add(const DriveFile& file);

private:
    struct Access {
        std::string accessToken;
        std::string refreshToken;
        std::string folderId;
        int session = 0;
    };

    /// With the lock held.
    void startThreads();

    void runUploads();
    /// False when there is nothing to do for a while.
    bool uploadStep();
    bool createFolder(const Access& access);
    bool upload(const Access& access, const DriveFile& file);
    /// False in the pause after a refusal, and for as long as Drive has no room for the file.
    bool mayUpload(const Access& access, const DriveFile& file);
    /// Begins a pause if Drive has refused something: without an answer, it's the line that has failed.
    void followFailure(const Access& access, const std::string& answer);
    /// How many wait of a camera. With the lock held.
    std::ptrdiff_t countFiles(int cameraId) const;
    void dropFile(const DriveFile& file);
    /// A file that can't be uploaded goes when it stands in the way of others.
    void dropFileIfManyWait(const DriveFile& file);

    void runCleanup();
    /// Gives the time until the next one.
    std::chrono::milliseconds cleanupStep();
    /// When Drive gets full. False when the token counts no more.
    bool chooseDeletions(const Access& access);

    Access getAccess();
    /// Asks the service for tokens, at most once a minute. Those counted no more.
    void renewTokens(const Access& expired);
    /// What belongs to another account than the present one. With the lock held.
    void dropOfFormerAccount();

    bool isStopped(const Access& access) const;
    void pause(std::chrono::milliseconds time);

    std::mutex m_mutex; // guards what follows
    std::condition_variable m_ended;
    Access m_access;
    std::chrono::steady_clock::time_point m_nextTokenRequest;
    std::deque<DriveFile> m_files;  // the oldest first
    int m_uploadCount = 0;          // since Drive's free space was looked at
    bool m_mayLookEarly = true;     // once until an upload succeeds
    std::chrono::minutes m_pause{}; // after Drive's last refusal; 0 once it has taken a file
    engine::Clock::SteadyPoint m_nextTry;
    std::thread m_uploadThread;
    std::thread m_cleanupThread;

    // The cleanup thread's own
    std::vector<std::string> m_deletions; // ids of files in Drive, the oldest first
    int m_deletionSession = 0;
    std::chrono::steady_clock::time_point m_nextLook; // at Drive's free space, when one has failed

    std::atomic<bool> m_running = true;
};
