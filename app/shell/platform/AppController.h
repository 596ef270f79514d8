#pragma once

#include "app/shell/AppDelegate.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

class CallScreen;
class NativeProxy;
struct _GtkApplication;

namespace engine {
class HostGtk;
class SurfaceViewGtk;
} // namespace engine

/// The program, as the desktop sees it: one window, and one instance that later starts, opened addresses and pushes
/// reach over the session bus. Where there is no bus the program runs all the same. Main thread only.
class AppController {
public:
    AppController();
    ~AppController();
    AppController(const AppController&) = delete;
    AppController& operator=(const AppController&) = delete;

    /// From the start until the window is gone. Gives the process's exit status.
    int run(int argc, char** argv);

private:
    using Event = std::function<void()>;

    /// -1 to go on, else the exit status.
    int takeFrameCount(int frames);
    /// Shows the window, or brings it to the front.
    void open();
    bool launch();
    void addActions();
    /// Opens the program if need be and lets the event happen once there is a scene to show it on.
    void post(Event event);
    void onFrame();

    std::unique_ptr<_GtkApplication, void (*)(void*)> m_gtkApplication;
    std::unique_ptr<engine::HostGtk> m_host;
    std::unique_ptr<NativeProxy> m_nativeProxy;
    std::unique_ptr<CallScreen> m_callScreen;
    AppDelegate m_application;
    engine::SurfaceViewGtk* m_surface = nullptr; // the GL view's

    bool m_isOpen = false;
    std::vector<Event> m_events; // for the end of the next frame
    std::optional<int> m_frames; // the program ends once the window has shown so many
    int m_exitStatus = 0;
};
