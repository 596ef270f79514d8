#pragma once

/// Runs this phone as a camera or as a hub of cameras. Any thread may call what stands here.
class HubContral {
public:
    static HubContral* getInstance();

    /// Feeds the live stream to viewers that are connected directly, until the last has gone.
    void startP2PPlay();
    void stopP2PPlay();
    /// Such a viewer is still there.
    void p2pPlayAck();

    void setMotionDetected(int cameraId);
};
