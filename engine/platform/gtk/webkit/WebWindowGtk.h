#pragma once

#include "engine/platform/gtk/WebWindow.h"

#include "engine/platform/gtk/webkit/PageStack.h"

#include <memory>

namespace engine {

class WebWindowGtk : public WebWindow {
public:
    WebWindowGtk(Listener& listener, GtkWindow* parent, const std::string& url);
    ~WebWindowGtk() override;

private:
    void addPages(const std::string& url);
    /// Whoever types a password wants to know whom it goes to: the title is the name of the site.
    void updateTitle();

    Listener& m_listener;
    GtkWindow* m_parent; // may be null
    GtkWindow* m_window;
    std::unique_ptr<PageStack> m_pages;
};

} // namespace engine
