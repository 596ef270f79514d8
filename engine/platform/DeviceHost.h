#pragma once

namespace engine {

enum class InterfaceOrientation { PORTRAIT = 1, PORTRAIT_UPSIDE_DOWN, LANDSCAPE_RIGHT, LANDSCAPE_LEFT };

/// What `Device` asks of the machine and its window system. Main thread only.
class DeviceHost {
public:
    virtual ~DeviceHost() = default;

    /// Device pixels for each unit of the window system.
    virtual int getScreenScale() const { return 1; }
    /// A phone otherwise.
    virtual bool isTablet() const { return false; }
    virtual InterfaceOrientation getInterfaceOrientation() const { return InterfaceOrientation::PORTRAIT; }
    /// Keeps the screen from dimming and locking.
    virtual void setKeepScreenOn(bool keepOn) = 0;
};

} // namespace engine
