#pragma once

#include "app/shell/ClientScreens.h"
#include "engine/platform/Application.h"

/// The program, as the engine sees it. The host installs its `NativeProxy` before it runs this. Main thread only.
class AppDelegate : public engine::Application {
public:
    /// Prepares what every screen counts on and shows the first one: the stored session signs in again, anybody else
    /// chooses a mode.
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;

private:
    void setupDevice();
    void setupGLView();
    void nameForServers();
    /// Makes the program's directories and its key pair where they are missing.
    void setupFiles();
    void setupManagers();
    void showFirstScreen();

    ClientScreens m_clientScreens;
};
