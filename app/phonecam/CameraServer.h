#pragma once

/// What this phone's camera has captured, for those who send or store it. Nothing is captured yet.
class CameraServer {
public:
    using RateCallback = void (*)(unsigned long);

    /// The first call's rates count, in bytes a second.
    static CameraServer* getInstance(int maximumReaderRate, int maximumStreamRate, RateCallback callback,
                                     void* userData);

    /// Drops what is stored.
    void reset() {}
};
