#pragma once

#include "app/media/capture/source/CaptureSource.h"

#include <memory>
#include <string>
#include <vector>

/// The sizes that a camera's pictures may have, the smallest first.
inline constexpr struct {
    const char* name; // in the camera's settings
    int width;
    int height;
} CAMERA_SIZES[] = {{"640:480", 640, 480}, {"1280:720", 1280, 720}, {"1920:1080", 1920, 1080}};

/// A camera of this machine.
struct CameraDevice {
    /// One size at the frame rates of a range, which may hold a single one.
    struct Mode {
        int width = 0;
        int height = 0;
        double slowest = 0;
        double fastest = 0;
        bool isJpeg = false;

        bool operator==(const Mode& other) const = default;
    };
    enum class Side { UNKNOWN, FRONT, BACK };

    std::string path; // empty for the test picture
    std::string port; // where it is plugged in
    Side side = Side::UNKNOWN;
    std::vector<Mode> modes;

    bool operator==(const CameraDevice& other) const = default;
    bool canShow(int width, int height) const;
    /// With the nearest size that the camera has, rather a smaller one, and the nearest frame rate that it has for
    /// this, the lower of two.
    CaptureSource::Format adapt(CaptureSource::Format format) const;
    std::unique_ptr<CaptureSource> open() const;
};

/// The machine's, in the order of their ports, with files in `folder`. Without any, the test picture where this machine
/// plays the service too.
std::vector<CameraDevice> findCameraDevices(const std::string& folder = "/dev");
