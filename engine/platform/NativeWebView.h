#pragma once

#include "engine/core/Geometry.h"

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

    protected:
        ~Listener() = default;
    };

    virtual ~NativeWebView() = default;
    NativeWebView(const NativeWebView&) = delete;
    NativeWebView& operator=(const NativeWebView&) = delete;

    /// In points from the surface's top left.
    virtual void setFrame(const Rect& frame) = 0;
    virtual void setVisible(bool visible) = 0;
    virtual void loadUrl(const std::string& url) = 0;
    /// Whether pages that were made for a wide screen are made smaller until they fit.
    virtual void setScalesPageToFit(bool scalesPageToFit) = 0;

protected:
    explicit NativeWebView(Listener& listener) : m_listener(listener) {}

    Listener& m_listener;
};

} // namespace engine
