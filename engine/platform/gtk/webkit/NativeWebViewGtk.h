#pragma once

#include "engine/platform/NativeWebView.h"

#include <gtk/gtk.h>

using WebKitWebView = struct _WebKitWebView;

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
    void connectSignals();
    void handleFailure(const std::string& url, const GError* error);
    void handleFinish();
    void fitPage();
    void updateVisibility();

    GtkFixed* m_container;
    WebKitWebView* m_webView;
    Rect m_frame;
    bool m_isVisible = true;
    bool m_scalesPageToFit = false;
    bool m_hasFailed = false; // the load that goes on
};

} // namespace engine
