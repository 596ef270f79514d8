#pragma once

#include "app/media/capture/source/CaptureSource.h"

#include <memory>
#include <string>
#include <vector>

/// A camera of this machine.
struct CameraDevice {
    /// One size at the frame rates of a range, which may hold a single one.
    struct Mode {
        int width = 0;
        int height = 0;
        double slowest = 0;
        double fastest = 0;
        bool isJpeg = false;
    };
    enum class Side { UNKNOWN, FRONT, BACK };

    std::string path; // empty for the test picture
    Side side = Side::UNKNOWN;
    std::vector<Mode> modes;

    bool canShow(int width, int height) const;
    /// With the nearest frame rate that the camera has for this size, the lower of two.
    CaptureSource::Format adapt(CaptureSource::Format format) const;
    std::unique_ptr<CaptureSource> open() const;
};

/// The machine's, by its own order. Without any, the test picture.
std::vector<CameraDevice> findCameraDevices();
