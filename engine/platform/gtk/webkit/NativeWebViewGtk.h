#pragma once

#include "engine/platform/NativeWebView.h"
#include "engine/platform/gtk/webkit/PageStack.h"

namespace engine {

class NativeWebViewGtk : public NativeWebView {
public:
    NativeWebViewGtk(Listener& listener, GtkFixed* container);
    ~NativeWebViewGtk() override;

    void setFrame(const Rect& frame) override;
    void setVisible(bool visible) override;
    void setScalesPageToFit(bool scalesPageToFit) override;
    void loadUrl(const std::string& url) override;
    void stopLoading() override;
    void reload() override;
    bool canGoBack() const override;
    bool canGoForward() const override;
    void goBack() override;
    void goForward() override;
    void evaluateJS(const std::string& script) override;

private:
    void loadContent(std::span<const std::byte> data, const std::string& mimeType, const std::string& encoding,
                     const std::string& baseUrl) override;
    void connectSignals(WebKitWebView* webView);
    void handleFailure(const WebKitWebView* webView, const std::string& url, const GError* error);
    void handleFinish(WebKitWebView* webView);
    void fitPage();
    void updateVisibility();

    GtkFixed* m_container;
    PageStack m_pages;
    Rect m_frame;
    bool m_isVisible = true;
    bool m_scalesPageToFit = false;
    const WebKitWebView* m_failed = nullptr; // whose load goes on all the same
};

} // namespace engine
