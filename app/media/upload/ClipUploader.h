#pragma once

#include "app/media/upload/RecordedClip.h"
#include "app/net/FrameCommands.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <thread>

namespace Json {
class Value;
}

/// Brings a camera's recordings to the account's cloud storage, one at a time, on a thread of its own, and tells the
/// service about them. The latest may wait meanwhile: few lines are always fast enough. One that fails is tried
/// again until a later one needs its place. Any thread may call, but for `start` and `stop`, which belong to the
/// stream's.
class ClipUploader {
public:
    ~ClipUploader() { stop(); }

    /// Does nothing while the thread runs.
    void start(int cameraId);
    /// Breaks off an upload. What waits is lost.
    void stop();
    bool isRunning() const { return m_thread.joinable(); }

    /// Whether no clip waits or is on its way.
    bool isFree() const;
    /// False when one is lost because the line is too slow: the one that waited, unless it shows an event and this one
    /// only what came before the next.
    bool put(RecordedClip clip);

    /// Access to B2, from the service's reply with that number. Replies to others change nothing.
    void setUploadUrl(int sequence, const std::string& uploadUrl, const std::string& token);

private:
    struct B2Access {
        std::string uploadUrl;
        std::string token;
        int session = 0; // see SessionData::getSessionNumber
    };
    enum class Slot { FREE, WAITING, UPLOADING };

    void run();
    void waitForNextStep();
    void uploadStepB2();
    void uploadStepS3();

    std::optional<RecordedClip> takeClip();
    /// After a try. A clip that has failed waits for its next turn, unless another has its place by now.
    void endTry(RecordedClip clip, bool hasFailed);
    /// With the clip that waits for it. Without one it is free.
    void fillSlot();
    /// False once the clip that was taken may go nowhere: this ends, the account is another one, or a later one needs
    /// its place.
    bool isWanted(const RecordedClip& clip) const;
    void dropOfFormerAccount();

    /// Asks the service for access to the storage. False when it is away, or was asked in the last 15 seconds.
    bool requestAccess(FrameCommand command);
    /// Tells the service how an upload ended. `place` is where the file is, as the service wants to know it.
    void report(const RecordedClip& clip, const std::string& storage, const std::string& result,
                const Json::Value& place);
    void announce(const RecordedClip& clip, Json::Value notice);

    int m_cameraId = 0;
    std::thread m_thread;
    std::atomic<bool> m_running = false;

    mutable std::mutex m_mutex; // guards what follows
    std::condition_variable m_changed;
    Slot m_slot = Slot::FREE;
    RecordedClip m_clip;                // during a try, only its numbers and flags
    std::optional<RecordedClip> m_next; // none while the slot is free
    B2Access m_b2;
    int m_requestSequence = -1; // of the last request for access, as is the next
    int m_requestSession = 0;
    std::chrono::steady_clock::time_point m_nextRequest;

    bool m_keysAreRefused = false; // the thread's own
};
