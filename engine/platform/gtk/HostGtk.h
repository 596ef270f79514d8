#pragma once

#include "engine/platform/Host.h"
#include "engine/platform/gtk/SleepWatcher.h"
#include "engine/platform/gtk/TickSource.h"

namespace engine {

/// A desktop or a Linux phone, with GTK initialised before. Everything comes from the main context.
class HostGtk : public Host {
public:
    HostGtk();

    void startTicks(int refreshesPerTick, void (*onTick)()) override { m_ticks.start(refreshesPerTick, onTick); }
    void stopTicks() override { m_ticks.stop(); }
    void restFor(float seconds) override { m_ticks.restFor(seconds); }
    bool openURL(const std::string& url) override;

    int getScreenScale() const override;
    /// Needs a window of the default GtkApplication.
    void setKeepScreenOn(bool keepOn) override;

private:
    TickSource m_ticks;
    SleepWatcher m_sleepWatcher;
    unsigned m_screenInhibition = 0; // GTK's cookie
};

} // namespace engine
