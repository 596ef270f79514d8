#pragma once

#include "app/media/serving/FeedThread.h"
#include "app/media/serving/LiveReceiver.h"
#include "app/media/serving/UnitEncryption.h"
#include "app/media/serving/ViewerRelay.h"

/// Sends this device's own live stream to one viewer, through the service. Main thread only.
class RecordingClient final : private LiveReceiver {
public:
    RecordingClient(int viewerAddrId, int cameraId);
    /// Tells nobody: a viewer who heard of it would ask again at once, and end the relay that takes this one's place.
    /// May wait for a frame that is on its way.
    ~RecordingClient() = default;

    int getViewer() const { return m_relay.getViewer(); }

    /// Once. The stream begins as soon as the media connection is ready.
    void start();
    /// The viewer asks for the stream again while it runs; or wants it no more, and isn't told of its end: he may have
    /// asked anew by then.
    void setViewerWanted(bool isWanted);
    /// Tells the viewer, and doesn't wait for the end.
    void stop();
    bool isRunning() const { return m_thread.isWanted(); }
    /// Whether this can go without a wait.
    bool isFinished() const { return !m_thread.isRunning(); }

    /// The viewer is still there.
    void keepAlive() { m_silence = 0; }
    /// Stops when the stream has ended by itself; and ends the relay, and the media connection, of a viewer who has
    /// been silent for 20 seconds.
    void update(float dt);

private:
    void run();
    bool isWanted() override { return m_thread.isWanted(); }
    bool takeHeader(const StreamHeader& header) override;
    bool takeFrame(const StreamFrame& frame) override;

    float m_silence = 0; // of the viewer, in seconds

    // The thread's own
    LoneKeyFrames m_keyFrames;
    ViewerRelay m_relay;

    FeedThread m_thread;
};
