#pragma once

#include <functional>

struct AVFrame;

/// Gives the pictures of a camera, or of what stands in for one. Its operations belong to one thread.
class CaptureSource {
public:
    struct Format {
        int width = 640;
        int height = 480;
        int frameRate = 1;   // a second
        bool isJpeg = false; // how the camera has to send them to be that fast
    };
    /// Gets each picture as NV12 in that size, its time in milliseconds by a clock that nobody sets. Runs on the
    /// source's own thread. The picture may be kept by reference.
    using Receiver = std::function<void(const AVFrame& picture)>;

    virtual ~CaptureSource() = default;

    /// Returns at once. Without a picture until the camera gives one.
    virtual void start(const Format& format, const Receiver& receive) = 0;
    /// The receiver doesn't run any more after this returns.
    virtual void stop() = 0;
};
