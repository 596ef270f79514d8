#pragma once

#include "engine/platform/Host.h"

#include <gio/gio.h>

namespace engine {

/// The desktop, or a Linux phone. Ticks and the machine's sleep come from the main context, on which GTK runs too.
class HostGtk : public Host {
public:
    /// GTK is initialised before.
    HostGtk();
    ~HostGtk() override;

    void startTicks(int refreshesPerTick, void (*onTick)()) override;
    void stopTicks() override;
    bool openURL(const std::string& url) override;

    int getScreenScale() const override;
    /// Needs the default GtkApplication.
    void setKeepScreenOn(bool keepOn) override;

private:
    static gboolean dispatchTick(GSource* source, GSourceFunc, gpointer self);
    static void onPrepareForSleep(GDBusConnection*, const char* sender, const char* path, const char* interface,
                                  const char* signal, GVariant* parameters, gpointer self);

    static GSourceFuncs s_tickFunctions;

    GSource* m_tickSource;
    void (*m_onTick)() = nullptr;
    gint64 m_tickStart = 0; // monotonic microseconds
    int m_refreshesPerTick = 1;

    GDBusConnection* m_systemBus;
    guint m_sleepSubscription = 0;
    guint m_screenInhibition = 0; // GTK's cookie
};

} // namespace engine
