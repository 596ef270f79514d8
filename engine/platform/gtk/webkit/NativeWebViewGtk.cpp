#include "engine/platform/gtk/webkit/NativeWebViewGtk.h"

#include "engine/platform/SurfaceView.h"
#include "engine/platform/gtk/GLContextKeeper.h"
#include "engine/platform/gtk/webkit/NavigationPolicy.h"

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
      m_webView(WEBKIT_WEB_VIEW(g_object_ref_sink(webkit_web_view_new()))) {
    gtk_fixed_put(m_container, GTK_WIDGET(m_webView), 0, 0);
    updateVisibility();
    connectSignals();
}

NativeWebViewGtk::~NativeWebViewGtk() {
    const GLContextKeeper context; // from the page's menus
    g_signal_handlers_disconnect_by_data(m_webView, this);
    if (gtk_widget_get_parent(GTK_WIDGET(m_webView))) // the container may be gone
        gtk_fixed_remove(m_container, GTK_WIDGET(m_webView));
    g_object_unref(m_webView);
    g_object_unref(m_container);
}

// The listener may let go of this view in each of its calls, but only after the signal.
void NativeWebViewGtk::connectSignals() {
    openNewWindowsHere(m_webView);
    g_signal_connect(m_webView, "decide-policy",
                     G_CALLBACK(+[](WebKitWebView* webView, WebKitPolicyDecision* decision,
                                    WebKitPolicyDecisionType type, gpointer self) {
                         return decideNavigation(webView, decision, type, [self](const std::string& url) {
                             SurfaceView::makeCurrentIfAny();
                             return toView(self)->isNavigationWanted(url);
                         });
                     }),
                     this);
    g_signal_connect(
        m_webView, "load-failed",
        G_CALLBACK(+[](WebKitWebView*, WebKitLoadEvent, const char* url, GError* error, gpointer self) -> gboolean {
            toView(self)->handleFailure(url, error);
            return true; // no error page of WebKit's, whose loading would be reported too
        }),
        this);
    g_signal_connect(m_webView, "load-changed", G_CALLBACK(+[](WebKitWebView*, WebKitLoadEvent event, gpointer data) {
                         auto* self = toView(data);
                         if (event == WEBKIT_LOAD_STARTED) {
                             self->m_hasFailed = false;
                         } else if (event == WEBKIT_LOAD_FINISHED) {
                             self->handleFinish();
                         }
                     }),
                     this);
}

void NativeWebViewGtk::handleFailure(const std::string& url, const GError* error) {
    m_hasFailed = true;
    // Refused by the listener, or given up for another page.
    if (g_error_matches(error, WEBKIT_POLICY_ERROR, WEBKIT_POLICY_ERROR_FRAME_LOAD_INTERRUPTED_BY_POLICY_CHANGE) ||
        g_error_matches(error, WEBKIT_NETWORK_ERROR, WEBKIT_NETWORK_ERROR_CANCELLED))
        return;
    SurfaceView::makeCurrentIfAny();
    m_listener.didFailLoading(url);
}

void NativeWebViewGtk::handleFinish() {
    // WebKit finishes failed loads too, with the address of the page before.
    if (std::exchange(m_hasFailed, false))
        return;
    fitPage();
    SurfaceView::makeCurrentIfAny();
    m_listener.didFinishLoading(webkit_web_view_get_uri(m_webView));
}

void NativeWebViewGtk::setFrame(const Rect& frame) {
    if (frame == m_frame)
        return;
    m_frame = frame;
    if (gtk_widget_get_parent(GTK_WIDGET(m_webView))) {
        gtk_widget_set_size_request(GTK_WIDGET(m_webView), static_cast<int>(std::lround(frame.size.width)),
                                    static_cast<int>(std::lround(frame.size.height)));
        gtk_fixed_move(m_container, GTK_WIDGET(m_webView), frame.origin.x, frame.origin.y);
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
    gtk_widget_set_visible(GTK_WIDGET(m_webView), m_isVisible && m_frame.size.width > 0 && m_frame.size.height > 0);
}

void NativeWebViewGtk::loadUrl(const std::string& url) {
    webkit_web_view_load_uri(m_webView, url.c_str());
}

void NativeWebViewGtk::loadContent(std::span<const std::byte> data, const std::string& mimeType,
                                   const std::string& encoding, const std::string& baseUrl) {
    // WebKit refuses to load nothing, and would keep the page before.
    const bool isEmpty = data.empty();
    GBytes* bytes = isEmpty ? g_bytes_new_static(" ", 1) : g_bytes_new(data.data(), data.size());
    webkit_web_view_load_bytes(m_webView, bytes, isEmpty ? "text/html" : mimeType.c_str(), encoding.c_str(),
                               baseUrl.c_str());
    g_bytes_unref(bytes);
}

void NativeWebViewGtk::stopLoading() {
    webkit_web_view_stop_loading(m_webView);
}

void NativeWebViewGtk::reload() {
    webkit_web_view_reload(m_webView);
}

bool NativeWebViewGtk::canGoBack() const {
    return webkit_web_view_can_go_back(m_webView);
}

bool NativeWebViewGtk::canGoForward() const {
    return webkit_web_view_can_go_forward(m_webView);
}

void NativeWebViewGtk::goBack() {
    webkit_web_view_go_back(m_webView);
}

void NativeWebViewGtk::goForward() {
    webkit_web_view_go_forward(m_webView);
}

void NativeWebViewGtk::evaluateJS(const std::string& script) {
    webkit_web_view_evaluate_javascript(m_webView, script.data(), static_cast<gssize>(script.size()), nullptr, nullptr,
                                        nullptr, nullptr, nullptr);
}

void NativeWebViewGtk::setScalesPageToFit(bool scalesPageToFit) {
    m_scalesPageToFit = scalesPageToFit;
    fitPage();
}

void NativeWebViewGtk::fitPage() {
    if (!m_scalesPageToFit || m_frame.size.width <= 0) {
        webkit_web_view_set_zoom_level(m_webView, 1);
        return;
    }
    auto* widePageZoom = new double(m_frame.size.width / WIDE_PAGE_WIDTH);
    webkit_web_view_evaluate_javascript(
        m_webView, "document.querySelector('meta[name=viewport]') !== null", -1, nullptr, nullptr, nullptr,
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
