#pragma once

#include "engine/platform/gtk/WebWindow.h"

#include <gtk/gtk.h>

namespace engine {

class WebWindowGtk : public WebWindow {
public:
    WebWindowGtk(Listener& listener, GtkWindow* parent, const std::string& url);
    ~WebWindowGtk() override;

private:
    void addPage(const std::string& url);

    Listener& m_listener;
    GtkWindow* m_parent; // may be null
    GtkWindow* m_window;
    GtkWidget* m_webView = nullptr; // the window's
};

} // namespace engine
