#pragma once

#include "engine/core/Data.h"

#include <cstdint>

namespace engine {

class DeviceHost;
struct FontDefinition;

/// The machine that the program runs on. Main thread only.
class Device {
public:
    /// Vertical alignment in the high four bits (1 top, 2 bottom, 3 centre), horizontal in the low (1 left, 2 right, 3
    /// centre).
    enum class TextAlign : std::uint8_t {
        TOP_LEFT = 0x11,
        TOP_RIGHT = 0x12,
        TOP = 0x13,
        BOTTOM_LEFT = 0x21,
        BOTTOM_RIGHT = 0x22,
        BOTTOM = 0x23,
        LEFT = 0x31,
        RIGHT = 0x32,
        CENTER = 0x33,
    };

    /// Whoever shows the program sets its host before the first frame, and null before the host ends. Without one the
    /// device is a phone with a screen of scale 1 that never sleeps by itself.
    static void setHost(DeviceHost* host);
    static DeviceHost* getHost();

    /// Stays the same for as long as the host does.
    static int getDotsPerInch();
    static void setKeepScreenOn(bool keepOn);

    // See AccelerometerDispatcher.
    static void setAccelerometerEnabled(bool enabled);
    /// In seconds.
    static void setAccelerometerInterval(float interval);

    /// Draws a UTF-8 text with the system's fonts; the definition's sizes are pixels. Gives RGBA8888 rows, or nothing
    /// when there is nothing to draw or the picture would be too large.
    static Data renderTextToBitmap(const char* text, const FontDefinition& definition, TextAlign alignment, int& width,
                                   int& height, bool& hasPremultipliedAlpha);
};

} // namespace engine
