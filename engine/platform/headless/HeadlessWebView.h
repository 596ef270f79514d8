#pragma once

#include "engine/platform/NativeWebView.h"

#include <memory>

namespace engine {

struct HeadlessViews;

/// A web view that loads nothing. Whoever drives the surface plays the page and the network.
class HeadlessWebView : public NativeWebView {
public:
    HeadlessWebView(Listener& listener, std::shared_ptr<HeadlessViews> views);
    ~HeadlessWebView() override;

    void setFrame(const Rect& frame) override { m_frame = frame; }
    void setVisible(bool visible) override { m_isVisible = visible; }
    void loadUrl(const std::string& url) override { navigate(url); }
    void setScalesPageToFit(bool scalesPageToFit) override { m_scalesPageToFit = scalesPageToFit; }

    // The page's side

    /// Whether the program lets the page go there.
    bool navigate(const std::string& url);
    void finishLoading() { m_listener.didFinishLoading(m_url); }
    void failLoading() { m_listener.didFailLoading(m_url); }

    const std::string& getUrl() const { return m_url; }
    const Rect& getFrame() const { return m_frame; }
    bool isVisible() const { return m_isVisible; }
    bool scalesPageToFit() const { return m_scalesPageToFit; }

private:
    const std::shared_ptr<HeadlessViews> m_views;
    std::string m_url;
    Rect m_frame;
    bool m_isVisible = true;
    bool m_scalesPageToFit = false;
};

} // namespace engine
