#pragma once

#include "engine/platform/NativeWebView.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

struct HeadlessViews;

/// A web view that loads nothing. Whoever drives the surface plays the page and the network.
class HeadlessWebView : public NativeWebView {
public:
    HeadlessWebView(Listener& listener, std::shared_ptr<HeadlessViews> views);
    ~HeadlessWebView() override;

    void setFrame(const Rect& frame) override { m_frame = frame; }
    void setVisible(bool visible) override { m_isVisible = visible; }
    void setScalesPageToFit(bool scalesPageToFit) override { m_scalesPageToFit = scalesPageToFit; }
    void loadUrl(const std::string& url) override { navigate(url); }
    void stopLoading() override {}
    void reload() override { goTo(m_current); }
    bool canGoBack() const override { return m_current > 0; }
    bool canGoForward() const override { return m_current + 1 < m_history.size(); }
    void goBack() override { goTo(m_current - 1); }
    void goForward() override { goTo(m_current + 1); }
    void evaluateJS(const std::string& script) override { m_scripts.push_back(script); }

    // The page's side

    /// Whether the program lets the page go there.
    bool navigate(const std::string& url);
    void finishLoading() { m_listener.didFinishLoading(getUrl()); }
    void failLoading() { m_listener.didFailLoading(getUrl()); }

    /// Empty before the first page.
    std::string getUrl() const { return m_history.empty() ? std::string() : m_history[m_current]; }
    /// What the program last gave it to show instead of an address.
    const std::string& getContent() const { return m_content; }
    const std::vector<std::string>& getScripts() const { return m_scripts; }
    const Rect& getFrame() const { return m_frame; }
    bool isVisible() const { return m_isVisible; }
    bool scalesPageToFit() const { return m_scalesPageToFit; }

private:
    void loadContent(std::span<const std::byte> data, const std::string& mimeType, const std::string& encoding,
                     const std::string& baseUrl) override;
    /// To a page of the history, if there is one.
    void goTo(std::size_t page);

    const std::shared_ptr<HeadlessViews> m_views;
    std::vector<std::string> m_history;
    std::size_t m_current = 0;
    std::string m_content;
    std::vector<std::string> m_scripts;
    Rect m_frame;
    bool m_isVisible = true;
    bool m_scalesPageToFit = false;
};

} // namespace engine
