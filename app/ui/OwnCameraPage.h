#pragma once

/// The page on which this device is a camera, for the pages that change its settings. Main thread only.
class OwnCameraPage {
public:
    /// Null in the other modes.
    static OwnCameraPage* getInstance() { return s_instance; }

    virtual void restartCamera() = 0;
    virtual void stopCamera() = 0;
    virtual void setLiveSwitch(bool live) = 0;
    virtual void applyCameraSettings() = 0;
    /// Drops what was captured and not yet sent.
    virtual void clearStreamBuffer() = 0;

protected:
    OwnCameraPage() { s_instance = this; }
    ~OwnCameraPage() {
        if (s_instance == this)
            s_instance = nullptr;
    }

private:
    static inline OwnCameraPage* s_instance = nullptr;
};
