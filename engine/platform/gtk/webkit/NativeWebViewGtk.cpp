#include "engine/platform/gtk/webkit/NativeWebViewGtk.h"

#include "engine/platform/SurfaceView.h"
#include "engine/platform/gtk/GLContextKeeper.h"

#include <webkit/webkit.h>

#include <cmath>
#include <utility>

namespace engine {

namespace {

/// What a phone's browser takes for the width of a page that says nothing about phones.
constexpr double WIDE_PAGE_WIDTH = 980;

NativeWebViewGtk* toView(gpointer data) {
    return static_cast<NativeWebViewGtk*>(data);
}

} // namespace

NativeWebViewGtk::NativeWebViewGtk(Listener& listener, GtkFixed* container)
    : NativeWebView(listener),
      m_container(GTK_FIXED(g_object_ref(container))),
      m_pages(
          WEBKIT_WEB_VIEW(webkit_web_view_new()), this,
          [this](const std::string& url) {
              SurfaceView::makeCurrentIfAny();
              return isNavigationWanted(url);
          },
          [this](WebKitWebView* webView) {
              connectSignals(webView);
              return GTK_WIDGET(webView);
          }) {
    gtk_fixed_put(m_container, m_pages.getWidget(), 0, 0);
    updateVisibility();
}

NativeWebViewGtk::~NativeWebViewGtk() {
    const GLContextKeeper context;                  // from the page's menus
    if (gtk_widget_get_parent(m_pages.getWidget())) // the container may be gone
        gtk_fixed_remove(m_container, m_pages.getWidget());
    g_object_unref(m_container);
}

// The listener may let go of this view in each of its calls, but only after the signal.
void NativeWebViewGtk::connectSignals(WebKitWebView* webView) {
    g_signal_connect(webView, "load-failed",
                     G_CALLBACK(+[](WebKitWebView* webView, WebKitLoadEvent, const char* url, GError* error,
                                    gpointer self) -> gboolean {
                         toView(self)->handleFailure(webView, url, error);
                         return true; // no error page of WebKit's, whose loading would be reported too
                     }),
                     this);
    g_signal_connect(webView, "load-changed",
                     G_CALLBACK(+[](WebKitWebView* webView, WebKitLoadEvent event, gpointer data) {
                         auto* self = toView(data);
                         if (event == WEBKIT_LOAD_STARTED && self->m_failed == webView) {
                             self->m_failed = nullptr;
                         } else if (event == WEBKIT_LOAD_FINISHED) {
                             self->handleFinish(webView);
                         }
                     }),
                     this);
}

void NativeWebViewGtk::handleFailure(const WebKitWebView* webView, const std::string& url, const GError* error) {
    m_failed = webView;
    // Refused by the listener, or given up for another page.
    if (g_error_matches(error, WEBKIT_POLICY_ERROR, WEBKIT_POLICY_ERROR_FRAME_LOAD_INTERRUPTED_BY_POLICY_CHANGE) ||
        g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED))
        return;
    SurfaceView::makeCurrentIfAny();
    m_listener.didFailLoading(url);
}

void NativeWebViewGtk::handleFinish(WebKitWebView* webView) {
    // WebKit finishes failed loads too, with the address of the page before.
    if (m_failed == webView) {
        m_failed = nullptr;
        return;
    }
    fitPage();
    SurfaceView::makeCurrentIfAny();
    m_listener.didFinishLoading(webkit_web_view_get_uri(webView));
}

void NativeWebViewGtk::setFrame(const Rect& frame) {
    if (frame == m_frame)
        return;
    m_frame = frame;
    if (gtk_widget_get_parent(m_pages.getWidget())) {
        gtk_widget_set_size_request(m_pages.getWidget(), static_cast<int>(std::lround(frame.size.width)),
                                    static_cast<int>(std::lround(frame.size.height)));
        gtk_fixed_move(m_container, m_pages.getWidget(), frame.origin.x, frame.origin.y);
        updateVisibility();
        fitPage();
    }
}

void NativeWebViewGtk::setVisible(bool visible) {
    m_isVisible = visible;
    updateVisibility();
}

void NativeWebViewGtk::updateVisibility() {
    // A view that was ever shown without a size never draws anything.
    gtk_widget_set_visible(m_pages.getWidget(), m_isVisible && m_frame.size.width > 0 && m_frame.size.height > 0);
}

void NativeWebViewGtk::loadUrl(const std::string& url) {
    m_pages.closeWindows();
    webkit_web_view_load_uri(m_pages.getFirst(), url.c_str());
}

void NativeWebViewGtk::loadContent(std::span<const std::byte> data, const std::string& mimeType,
                                   const std::string& encoding, const std::string& baseUrl) {
    m_pages.closeWindows();
    // WebKit refuses to load nothing, and would keep the page before.
    const bool isEmpty = data.empty();
    GBytes* bytes = isEmpty ? g_bytes_new_static(" ", 1) : g_bytes_new(data.data(), data.size());
    webkit_web_view_load_bytes(m_pages.getFirst(), bytes, isEmpty ? "text/html" : mimeType.c_str(), encoding.c_str(),
                               baseUrl.c_str());
    g_bytes_unref(bytes);
}

void NativeWebViewGtk::stopLoading() {
    webkit_web_view_stop_loading(m_pages.getTop());
}

void NativeWebViewGtk::reload() {
    webkit_web_view_reload(m_pages.getTop());
}

bool NativeWebViewGtk::canGoBack() const {
    return m_pages.hasWindows() || webkit_web_view_can_go_back(m_pages.getFirst());
}

bool NativeWebViewGtk::canGoForward() const {
    return webkit_web_view_can_go_forward(m_pages.getTop());
}

void NativeWebViewGtk::goBack() {
    if (webkit_web_view_can_go_back(m_pages.getTop()))
        webkit_web_view_go_back(m_pages.getTop());
    else
        m_pages.closeTopWindow();
}

void NativeWebViewGtk::goForward() {
    webkit_web_view_go_forward(m_pages.getTop());
}

void NativeWebViewGtk::evaluateJS(const std::string& script) {
    webkit_web_view_evaluate_javascript(m_pages.getTop(), script.data(), static_cast<gssize>(script.size()), nullptr,
                                        nullptr, nullptr, nullptr, nullptr);
}

void NativeWebViewGtk::setScalesPageToFit(bool scalesPageToFit) {
    m_scalesPageToFit = scalesPageToFit;
    fitPage();
}

void NativeWebViewGtk::fitPage() {
    if (!m_scalesPageToFit || m_frame.size.width <= 0) {
        webkit_web_view_set_zoom_level(m_pages.getTop(), 1);
        return;
    }
    auto* widePageZoom = new double(m_frame.size.width / WIDE_PAGE_WIDTH);
    webkit_web_view_evaluate_javascript(
        m_pages.getTop(), "document.querySelector('meta[name=viewport]') !== null", -1, nullptr, nullptr, nullptr,
        [](GObject* webView, GAsyncResult* result, gpointer data) {
            const std::unique_ptr<double> widePageZoom(static_cast<double*>(data));
            if (JSCValue* isForPhones =
                    webkit_web_view_evaluate_javascript_finish(WEBKIT_WEB_VIEW(webView), result, nullptr)) {
                webkit_web_view_set_zoom_level(WEBKIT_WEB_VIEW(webView),
                                               jsc_value_to_boolean(isForPhones) ? 1 : *widePageZoom);
                g_object_unref(isForPhones);
            }
        },
        widePageZoom);
}

} // namespace engine
