#pragma once

#include "app/media/serving/FeedThread.h"
#include "app/media/serving/LiveReceiver.h"
#include "app/media/serving/UnitEncryption.h"

#include <atomic>
#include <string>
#include <string_view>

/// Sends live pictures, not recordings: this device's own stream, to all viewers that are connected to it directly.
/// Main thread only.
class LocalRecordingClient final : private LiveReceiver {
public:
    explicit LocalRecordingClient(int cameraId) : m_cameraId(cameraId) {}

    /// For each new viewer. One who comes while the stream runs gets its header before the next key frame.
    void start();
    /// Waits for the end.
    void stop() { m_thread.stop(); }
    /// False also when the last viewer has gone.
    bool isRunning() const { return m_thread.isRunning(); }

private:
    void run();
    bool isWanted() override { return m_thread.isWanted(); }
    bool takeHeader(const StreamHeader& header) override;
    bool takeFrame(const StreamFrame& frame) override;
    /// False when there is no viewer.
    bool send(RelayPage::StreamData kind, std::string_view data) const;

    const int m_cameraId;
    std::atomic<bool> m_hasNewViewer = false;

    // The thread's own
    std::string m_header;
    LoneKeyFrames m_keyFrames;
    UnitEncryption m_encryption;

    FeedThread m_thread;
};
