#pragma once

#include "engine/platform/NativeWebView.h"
#include "engine/ui/Widget.h"

#include <cstddef>
#include <functional>
#include <memory>
#include <span>
#include <string>

namespace engine::experimental::ui {

/// Shows a web page in a native view over the widget's place.
///
/// The native view lies above everything that the engine draws. It stays when the widget leaves the scene, until the
/// widget is hidden or destroyed.
class WebView : public engine::ui::Widget, private NativeWebView::Listener {
public:
    static WebView* create();

    WebView();
    ~WebView() override;

    /// Whether pages that were made for a wide screen are made smaller until they fit.
    void setScalesPageToFit(bool scalesPageToFit);

    void loadUrl(const std::string& url);
    void loadFile(const std::string& path);
    /// What the page names by relative addresses lies in the directory `basePath`: an absolute path, or one among the
    /// application's resources.
    void loadHTMLString(const std::string& html, const std::string& basePath);
    void loadData(std::span<const std::byte> data, const std::string& mimeType, const std::string& encoding,
                  const std::string& basePath);

    void stopLoading();
    void reload();
    bool canGoBack() const;
    bool canGoForward() const;
    void goBack();
    void goForward();

    /// Runs a script in the page. Its result is dropped.
    void evaluateJS(const std::string& script);
    /// Addresses of this scheme are the page's messages to the program. They are never loaded.
    void setJavascriptInterfaceScheme(const std::string& scheme);

    /// @name Callbacks
    /// With the page's full address. They may remove the widget.
    /// @{
    /// Asked before every navigation, redirects and foreign URL schemes included. False stops it.
    void setOnShouldStartLoading(const std::function<bool(WebView*, const std::string&)>& callback);
    void setOnDidFinishLoading(const std::function<void(WebView*, const std::string&)>& callback);
    void setOnDidFailLoading(const std::function<void(WebView*, const std::string&)>& callback);
    /// With each message of the page.
    void setOnJsCallback(const std::function<void(WebView*, const std::string&)>& callback);
    /// @}

    void setVisible(bool visible) override;

    using Widget::draw;
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

protected:
    engine::ui::Widget* createEmptyClone() const override;
    void copyOwnProperties(engine::ui::Widget* model) override;

private:
    bool shouldStartLoading(const std::string& url) override;
    void didFinishLoading(const std::string& url) override;
    void didFailLoading(const std::string& url) override;
    void onJsCallback(const std::string& url) override;

    /// Made on first need.
    NativeWebView& nativeView();

    std::unique_ptr<NativeWebView> m_nativeView;
    std::function<bool(WebView*, const std::string&)> m_onShouldStartLoading;
    std::function<void(WebView*, const std::string&)> m_onDidFinishLoading;
    std::function<void(WebView*, const std::string&)> m_onDidFailLoading;
    std::function<void(WebView*, const std::string&)> m_onJsCallback;
};

} // namespace engine::experimental::ui
