#include "engine/ui/WebView.h"

#include "engine/core/Director.h"
#include "engine/platform/GLView.h"
#include "engine/platform/SurfaceView.h"
#include "engine/ui/WidgetHelper.h"

namespace engine::experimental::ui {

namespace {

SurfaceView& currentSurface() {
    return *Director::getInstance()->getOpenGLView()->getNativeView();
}

} // namespace

WebView* WebView::create() {
    auto webView = makeRef<WebView>();
    return webView->init() ? webView.autorelease() : nullptr;
}

WebView::WebView() = default;

WebView::~WebView() = default;

NativeWebView& WebView::nativeView() {
    if (!m_nativeView) {
        m_nativeView = currentSurface().createWebView(*this);
        m_nativeView->setVisible(isVisible());
    }
    return *m_nativeView;
}

void WebView::setScalesPageToFit(bool scalesPageToFit) {
    nativeView().setScalesPageToFit(scalesPageToFit);
}

void WebView::loadUrl(const std::string& url) {
    nativeView().loadUrl(url);
}

void WebView::loadFile(const std::string& path) {
    nativeView().loadFile(path);
}

void WebView::loadHTMLString(const std::string& html, const std::string& basePath) {
    nativeView().loadHTMLString(html, basePath);
}

void WebView::loadData(std::span<const std::byte> data, const std::string& mimeType, const std::string& encoding,
                       const std::string& basePath) {
    nativeView().loadData(data, mimeType, encoding, basePath);
}

void WebView::stopLoading() {
    nativeView().stopLoading();
}

void WebView::reload() {
    nativeView().reload();
}

bool WebView::canGoBack() const {
    return m_nativeView && m_nativeView->canGoBack();
}

bool WebView::canGoForward() const {
    return m_nativeView && m_nativeView->canGoForward();
}

void WebView::goBack() {
    nativeView().goBack();
}

void WebView::goForward() {
    nativeView().goForward();
}

void WebView::evaluateJS(const std::string& script) {
    nativeView().evaluateJS(script);
}

void WebView::setJavascriptInterfaceScheme(const std::string& scheme) {
    nativeView().setJavascriptInterfaceScheme(scheme);
}

void WebView::setOnShouldStartLoading(const std::function<bool(WebView*, const std::string&)>& callback) {
    m_onShouldStartLoading = callback;
}

void WebView::setOnDidFinishLoading(const std::function<void(WebView*, const std::string&)>& callback) {
    m_onDidFinishLoading = callback;
}

void WebView::setOnDidFailLoading(const std::function<void(WebView*, const std::string&)>& callback) {
    m_onDidFailLoading = callback;
}

void WebView::setOnJsCallback(const std::function<void(WebView*, const std::string&)>& callback) {
    m_onJsCallback = callback;
}

void WebView::setVisible(bool visible) {
    Widget::setVisible(visible);
    if (m_nativeView)
        m_nativeView->setVisible(visible);
}

void WebView::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    if (flags & FLAGS_DIRTY_MASK) {
        const Rect pixels = engine::ui::WidgetHelper::screenBoundingBox(this);
        const float scale = currentSurface().getContentScaleFactor();
        nativeView().setFrame({pixels.origin / scale, pixels.size / scale});
    }
}

bool WebView::shouldStartLoading(const std::string& url) {
    return !m_onShouldStartLoading || m_onShouldStartLoading(this, url);
}

void WebView::didFinishLoading(const std::string& url) {
    if (m_onDidFinishLoading)
        m_onDidFinishLoading(this, url);
}

void WebView::didFailLoading(const std::string& url) {
    if (m_onDidFailLoading)
        m_onDidFailLoading(this, url);
}

void WebView::onJsCallback(const std::string& url) {
    if (m_onJsCallback)
        m_onJsCallback(this, url);
}

engine::ui::Widget* WebView::createEmptyClone() const {
    return create();
}

void WebView::copyOwnProperties(engine::ui::Widget* model) {
    if (const auto* webView = dynamic_cast<WebView*>(model)) {
        m_onShouldStartLoading = webView->m_onShouldStartLoading;
        m_onDidFinishLoading = webView->m_onDidFinishLoading;
        m_onDidFailLoading = webView->m_onDidFailLoading;
        m_onJsCallback = webView->m_onJsCallback;
    }
}

} // namespace engine::experimental::ui
