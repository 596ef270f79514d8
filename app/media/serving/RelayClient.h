#pragma once

#include "app/media/serving/FeedThread.h"
#include "app/media/serving/ViewerRelay.h"

#include <functional>

/// Serves one viewer with a live stream, through the service, until he leaves or the stream ends. Whose stream it is,
/// the classes above this one say. Main thread only.
class RelayClient {
public:
    int getViewer() const { return m_relay.getViewer(); }
    int getCameraId() const { return m_relay.getCameraId(); }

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
    /// Stops when the stream has ended by itself, or the viewer has been silent for 20 seconds: true in that case.
    bool update(float dt);

protected:
    /// Sends a stream while the thread's work is wanted. It runs on that thread, which ends after the members of the
    /// classes above are gone: it must hold itself what it needs.
    using Work = std::function<void(ViewerRelay& relay, const FeedThread& thread)>;

    RelayClient(int viewerAddrId, int cameraId) : m_relay(viewerAddrId, cameraId) {}
    /// May wait for a frame that is on its way.
    ~RelayClient() = default;

    /// Once. The stream begins as soon as the media connection is ready.
    void startSending(Work send);

private:
    float m_silence = 0; // of the viewer, in seconds
    ViewerRelay m_relay; // the thread's, but for what it allows to others
    FeedThread m_thread;
};
