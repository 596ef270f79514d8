#pragma once

#include "app/media/serving/FeedThread.h"
#include "app/media/serving/ViewerRelay.h"

#include <string>

class CameraInput;

/// Sends the stream of one of this hub's cameras to one viewer, through the service. Main thread only.
class EncryptVideoClient {
public:
    /// `url` as from `hubCameraUrl`.
    EncryptVideoClient(std::string url, int viewerAddrId, int cameraId);
    ~EncryptVideoClient() { stop(); }

    int getCameraId() const { return m_cameraId; }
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
    /// Stops when the viewer has been silent for 20 seconds, or the camera gives no more.
    void update(float dt);

private:
    void run();
    /// False when the camera can't be reached.
    bool relay();
    void send(CameraInput& input);
    void reportNoPictures() const;

    const std::string m_url;
    const int m_cameraId;
    float m_silence = 0; // of the viewer, in seconds
    ViewerRelay m_relay;
    FeedThread m_thread;
};
