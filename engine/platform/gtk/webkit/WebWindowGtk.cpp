#include "engine/platform/gtk/webkit/WebWindowGtk.h"

#include "engine/platform/gtk/GLContextKeeper.h"
#include "engine/platform/gtk/webkit/NavigationPolicy.h"

namespace engine {

namespace {

constexpr int WIDTH = 480;
constexpr int HEIGHT = 720;

/// Whoever types a password wants to know whom it goes to: the title is the name of the site.
gboolean titleFromUrl(GBinding*, const GValue* url, GValue* title, gpointer) {
    const char* text = g_value_get_string(url);
    GUri* uri = text ? g_uri_parse(text, G_URI_FLAGS_NONE, nullptr) : nullptr;
    g_value_set_string(title, uri ? g_uri_get_host(uri) : nullptr);
    g_clear_pointer(&uri, g_uri_unref);
    return true;
}

GtkWidget* createPageWithoutMemory() {
    WebKitNetworkSession* session = webkit_network_session_new_ephemeral();
    auto* page = static_cast<GtkWidget*>(g_object_new(WEBKIT_TYPE_WEB_VIEW, "network-session", session, nullptr));
    g_object_unref(session);
    return page;
}

GtkWidget* createProgressBar(GtkWidget* page) {
    GtkWidget* bar = gtk_progress_bar_new();
    gtk_widget_add_css_class(bar, "osd");
    gtk_widget_set_valign(bar, GTK_ALIGN_START);
    g_object_bind_property(page, "estimated-load-progress", bar, "fraction", G_BINDING_DEFAULT);
    g_object_bind_property(page, "is-loading", bar, "visible", G_BINDING_SYNC_CREATE);
    return bar;
}

/// As dialogs do; the page hears of the key first.
void closeWithEscape(GtkWindow* window) {
    GtkEventController* keys = gtk_shortcut_controller_new();
    gtk_shortcut_controller_add_shortcut(GTK_SHORTCUT_CONTROLLER(keys),
                                         gtk_shortcut_new(gtk_keyval_trigger_new(GDK_KEY_Escape, GdkModifierType(0)), //
                                                          gtk_named_action_new("window.close")));
    gtk_widget_add_controller(GTK_WIDGET(window), keys);
}

} // namespace

WebWindowGtk::WebWindowGtk(Listener& listener, GtkWindow* parent, const std::string& url)
    : m_listener(listener),
      m_parent(parent),
      m_window(GTK_WINDOW(g_object_ref(gtk_window_new()))) {
    const GLContextKeeper context;
    gtk_window_set_default_size(m_window, WIDTH, HEIGHT);
    if (m_parent)
        g_object_ref(m_parent); // a window looks for its parent when it ends, even if that was destroyed
    gtk_window_set_transient_for(m_window, parent);
    gtk_window_set_destroy_with_parent(m_window, true);
    gtk_window_set_modal(m_window, true);
    g_signal_connect(m_window, "close-request", G_CALLBACK(+[](GtkWindow*, gpointer self) -> gboolean {
                         static_cast<WebWindowGtk*>(self)->m_listener.windowClosed();
                         return true; // closing it is up to this object's owner
                     }),
                     this);
    closeWithEscape(m_window);
    addPage(url);
    gtk_window_present(m_window);
}

WebWindowGtk::~WebWindowGtk() {
    const GLContextKeeper context;
    g_signal_handlers_disconnect_by_data(m_webView, this);
    g_signal_handlers_disconnect_by_data(m_window, this);
    gtk_window_destroy(m_window);
    g_object_unref(m_webView);
    g_object_unref(m_window);
    g_clear_object(&m_parent);
}

void WebWindowGtk::addPage(const std::string& url) {
    m_webView = GTK_WIDGET(g_object_ref_sink(createPageWithoutMemory()));
    GtkWidget* content = gtk_overlay_new();
    gtk_overlay_set_child(GTK_OVERLAY(content), m_webView);
    gtk_overlay_add_overlay(GTK_OVERLAY(content), createProgressBar(m_webView));
    gtk_window_set_child(m_window, content);
    g_object_bind_property_full(m_webView, "uri", m_window, "title", G_BINDING_DEFAULT, titleFromUrl, nullptr, nullptr,
                                nullptr);

    g_signal_connect(m_webView, "decide-policy",
                     G_CALLBACK(+[](WebKitWebView* webView, WebKitPolicyDecision* decision,
                                    WebKitPolicyDecisionType type, gpointer self) {
                         return decideNavigation(webView, decision, type, [self](const std::string& url) {
                             return static_cast<WebWindowGtk*>(self)->m_listener.shouldOpen(url);
                         });
                     }),
                     this);
    openNewWindowsHere(WEBKIT_WEB_VIEW(m_webView));
    // The page's own script may close its window.
    g_signal_connect_swapped(
        m_webView, "close",
        G_CALLBACK(+[](gpointer self) { gtk_window_close(static_cast<WebWindowGtk*>(self)->m_window); }), this);
    webkit_web_view_load_uri(WEBKIT_WEB_VIEW(m_webView), url.c_str());
}

} // namespace engine
