#pragma once

#include <string>

namespace engine {

/// A window that shows web pages to the user, and forgets all about them when it closes. It is closed by its
/// destructor or by the user. Main thread only.
class WebWindow {
public:
    class Listener {
    public:
        /// Asked before every navigation, redirects included. False stops it.
        virtual bool shouldOpen(const std::string& url) = 0;
        /// By the user. The window may be destroyed here.
        virtual void windowClosed() = 0;

    protected:
        ~Listener() = default;
    };

    virtual ~WebWindow() = default;
    WebWindow(const WebWindow&) = delete;
    WebWindow& operator=(const WebWindow&) = delete;

protected:
    WebWindow() = default;
};

} // namespace engine
