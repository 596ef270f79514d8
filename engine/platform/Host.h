#pragma once

#include "engine/platform/DeviceHost.h"

#include <string>

namespace engine {

/// The machine and the window system that the engine runs on, as far as it needs them besides a surface to draw on
/// (see `SurfaceView`). The program makes one before anything else of the engine and keeps it until after the
/// director's end. Main thread only.
class Host : public DeviceHost {
public:
    /// Null before the program has made its host.
    static Host* getInstance();

    ~Host() override;
    Host(const Host&) = delete;
    Host& operator=(const Host&) = delete;

    /// Calls `onTick` at every n-th refresh of a display with 60 refreshes a second, whether or not anything is to be
    /// seen of the program. Replaces the ticks that were running. A tick that comes too late is left out, not made up
    /// for. `onTick` may start and stop ticks itself.
    virtual void startTicks(int refreshesPerTick, void (*onTick)()) = 0;
    virtual void stopTicks() = 0;
    /// Nothing moves: the next tick may come that many seconds late, unless something happens before, such as a touch
    /// or a call of `wake`. Every tick asks anew.
    virtual void restFor(float /*seconds*/) {}
    /// Any thread. For whoever hands work to the main thread: a resting host ticks at the next refresh.
    static void wake();

    /// Shows the address in the program that the user has for it. False when it is no URL or nothing can open it.
    virtual bool openURL(const std::string& url) = 0;

protected:
    Host();

    /// What `wake` calls, on any thread and maybe after the host's end. Null when the host doesn't rest.
    static void setWaker(void (*waker)());

    // For the host to tell the program.
    static void machineWillSleep();
    static void machineHasWoken();
};

} // namespace engine
