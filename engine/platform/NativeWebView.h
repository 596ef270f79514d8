#pragma once

#include "engine/core/Geometry.h"

#include <cstddef>
#include <span>
#include <string>

namespace engine {

/// A view of the window system that shows web pages, laid over the surface (see `SurfaceView::createWebView`).
///
/// Main thread only. A view may outlive its surface, but is of no use then.
class NativeWebView {
public:
    /// The engine's GL context is current during the calls. The view must outlive each of them.
    class Listener {
    public:
        /// Asked before every navigation, whoever began it, and again for each redirect. False stops it.
        virtual bool shouldStartLoading(const std::string& url) = 0;
        /// With the address after all redirects.
        virtual void didFinishLoading(const std::string& url) = 0;
        /// Once for each page that couldn't be had. A refused navigation is no failure.
        virtual void didFailLoading(const std::string& url) = 0;
        /// The page went to an address that is a message to the program, and stays where it was.
        virtual void onJsCallback(const std::string& url) = 0;

    protected:
        ~Listener() = default;
    };

    virtual ~NativeWebView();
    NativeWebView(const NativeWebView&) = delete;
    NativeWebView& operator=(const NativeWebView&) = delete;

    /// In points from the surface's top left.
    virtual void setFrame(const Rect& frame) = 0;
    virtual void setVisible(bool visible) = 0;
    /// Whether pages that were made for a wide screen are made smaller until they fit.
    virtual void setScalesPageToFit(bool scalesPageToFit) = 0;

    virtual void loadUrl(const std::string& url) = 0;
    void loadFile(const std::string& path);
    /// What the page names by relative addresses lies in the directory `basePath`: an absolute path, or one among the
    /// application's resources. The page's own address is that of the directory.
    void loadHTMLString(const std::string& html, const std::string& basePath);
    void loadData(std::span<const std::byte> data, const std::string& mimeType, const std::string& encoding,
                  const std::string& basePath);

    virtual void stopLoading() = 0;
    virtual void reload() = 0;
    virtual bool canGoBack() const = 0;
    virtual bool canGoForward() const = 0;
    virtual void goBack() = 0;
    virtual void goForward() = 0;

    /// Runs a script in the page. Its result is dropped.
    virtual void evaluateJS(const std::string& script) = 0;
    /// Addresses of this scheme are the page's messages to the program.
    void setJavascriptInterfaceScheme(const std::string& scheme) { m_messageScheme = scheme; }

protected:
    explicit NativeWebView(Listener& listener) : m_listener(listener) {}

    /// For the derived class to ask before each navigation. The page's messages go to the listener here.
    bool isNavigationWanted(const std::string& url);

    virtual void loadContent(std::span<const std::byte> data, const std::string& mimeType, const std::string& encoding,
                             const std::string& baseUrl) = 0;

    Listener& m_listener;

private:
    std::string m_messageScheme;
};

} // namespace engine
