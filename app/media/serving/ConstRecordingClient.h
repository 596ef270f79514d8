#pragma once

#include "app/media/serving/FeedThread.h"
#include "app/media/serving/LiveReceiver.h"
#include "app/media/serving/RecordingTarget.h"
#include "app/media/serving/UnitEncryption.h"

#include <string>

/// Records this device's own live stream without a pause. Its owner starts it again whenever it has ended. Main thread
/// only, unless noted.
class ConstRecordingClient final : private LiveReceiver {
public:
    ConstRecordingClient(int cameraId, RecordingTarget::Place place) : m_target(cameraId, place) {}

    /// Does nothing while it runs.
    void start();
    /// Waits for the end.
    void stop() { m_thread.stop(); }
    bool isRunning() const { return m_thread.isRunning(); }
    /// Whether the camera records at this time.
    bool isScheduled() const { return m_target.isScheduled(); }

    /// Something moves. Lowered when the recording of the event is complete. Any thread.
    void setMotionStatus(bool isMoving) { m_target.setMotionStatus(isMoving); }
    bool getMotionStatus() const { return m_target.getMotionStatus(); }

    /// Access to the storage, from the service's reply with that number.
    void setUploadUrl(int sequence, const std::string& uploadUrl, const std::string& token) {
        m_target.getCache().setUploadUrl(sequence, uploadUrl, token);
    }
    /// Which part of its usual bit rate the camera should have, in percent.
    int getBitrateRatio() const { return m_target.getCache().getBitrateRatio(); }
    void resetBitrateRatio() { m_target.getCache().resetBitrateRatio(); }

private:
    void run();
    bool isWanted() override { return m_thread.isWanted(); }
    bool takeHeader(const StreamHeader& header) override;
    bool takeFrame(const StreamFrame& frame) override;

    // The thread's own, but for what the target allows to others
    RecordingTarget m_target;
    LoneKeyFrames m_keyFrames;
    UnitEncryption m_encryption;

    FeedThread m_thread;
};
