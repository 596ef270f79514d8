#pragma once

#include "app/media/serving/FeedThread.h"
#include "app/media/serving/RecordingTarget.h"

#include <atomic>
#include <string>

/// Records one of this hub's cameras for as long as it lives, and connects again whenever the stream ends. Main thread
/// only, unless noted.
class EncryptVideoB2Client {
public:
    /// `url` as from `hubCameraUrl`; it follows changes of the camera's record.
    EncryptVideoB2Client(std::string url, int cameraId, RecordingTarget::Place place);

    RecordingTarget::Place getPlace() const { return m_target.getPlace(); }

    /// Once.
    void start();
    /// Doesn't wait, as the destructor does.
    void stop() { m_thread.askToStop(); }
    /// Whether the camera records at this time. One that can't be reached doesn't.
    bool isScheduled() const { return m_isStreaming && m_target.isScheduled(); }

    /// Something moves. Lowered when the recording of the event is complete. Any thread.
    void setMotionStatus(bool isMoving) { m_target.setMotionStatus(isMoving); }
    bool getMotionStatus() const { return m_target.getMotionStatus(); }

    /// Access to the storage, from the service's reply with that number.
    void setUploadUrl(int sequence, const std::string& uploadUrl, const std::string& token) {
        m_target.getCache().setUploadUrl(sequence, uploadUrl, token);
    }

private:
    void run();
    /// Whether the camera has another address since the last call.
    bool followRecord();
    void recordOnce();
    void noteStreamOpen();
    void noteAttemptEnd();
    void reportActivity() const;

    const int m_cameraId;

    std::atomic<bool> m_isStreaming = false;

    // The thread's own, but for what the target allows to others
    std::string m_url;
    RecordingTarget m_target;
    int m_endedAttempts = 0;      // since the stream last opened
    bool m_isKnownToWork = false; // to the service

    FeedThread m_thread;
};
