#pragma once

#include "app/shell/platform/NativeProxyLinux.h"
#include "engine/platform/gtk/WebWindow.h"

#include <memory>

/// The machine's services on a desktop, windows included. Main thread only.
class NativeProxyGtk : public NativeProxyLinux, private engine::WebWindow::Listener {
public:
    /// Needs the default GtkApplication.
    void setKeptAwake(bool isKept) override;
    void openUrlInSafariView(const std::string& url) override;
    void showAlarmNotification(const std::string& title) override;
    void hideAlarmNotification() override;

private:
    bool shouldOpen(const std::string& url) override;
    void windowClosed() override;

    std::unique_ptr<engine::WebWindow> m_webWindow;
    unsigned m_sleepInhibition = 0; // GTK's cookie
};
