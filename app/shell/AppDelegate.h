#pragma once

#include "engine/platform/Application.h"

/// The program, as the engine sees it. The host installs its `NativeProxy` before it runs this. Main thread only.
class AppDelegate : public engine::Application {
public:
    bool applicationDidFinishLaunching() override;
    void applicationDidEnterBackground() override;
    void applicationWillEnterForeground() override;
};
