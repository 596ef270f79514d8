#include "engine/platform/gtk/webkit/WebWindowGtk.h"

#include "engine/platform/gtk/GLContextKeeper.h"

namespace engine {

namespace {

constexpr int WIDTH = 480;
constexpr int HEIGHT = 720;

WebKitWebView* createPageWithoutMemory() {
    WebKitNetworkSession* session = webkit_network_session_new_ephemeral();
    auto* page = WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "network-session", session, nullptr));
    g_object_unref(session);
    return page;
}

GtkWidget* createProgressBar(WebKitWebView* page) {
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
    g_signal_connect(m_window, "close-request", G_CALLBACK(+[](GtkWindow*, gpointer data) -> gboolean {
                         auto* self = static_cast<WebWindowGtk*>(data);
                         if (self->m_pages->hasWindows())
                             self->m_pages->closeTopWindow();
                         else
                             self->m_listener.windowClosed();
                         return true; // closing it is up to this object's owner
                     }),
                     this);
    closeWithEscape(m_window);
    addPages(url);
    gtk_window_present(m_window);
}

WebWindowGtk::~WebWindowGtk() {
    const GLContextKeeper context;
    g_signal_handlers_disconnect_by_data(m_window, this);
    g_signal_handlers_disconnect_by_data(m_pages->getWidget(), this);
    m_pages.reset();
    gtk_window_destroy(m_window);
    g_object_unref(m_window);
    g_clear_object(&m_parent);
}

void WebWindowGtk::addPages(const std::string& url) {
    const auto prepare = [this](WebKitWebView* webView) {
        g_signal_connect_swapped(webView, "notify::uri",
                                 G_CALLBACK(+[](gpointer self) { static_cast<WebWindowGtk*>(self)->updateTitle(); }),
                                 this);
        GtkWidget* content = gtk_overlay_new();
        gtk_overlay_set_child(GTK_OVERLAY(content), GTK_WIDGET(webView));
        gtk_overlay_add_overlay(GTK_OVERLAY(content), createProgressBar(webView));
        return content;
    };
    m_pages = std::make_unique<PageStack>(
        createPageWithoutMemory(), this, [this](const std::string& next) { return m_listener.shouldOpen(next); },
        prepare);
    gtk_window_set_child(m_window, m_pages->getWidget());
    g_signal_connect_swapped(m_pages->getWidget(), "notify::visible-child",
                             G_CALLBACK(+[](gpointer self) { static_cast<WebWindowGtk*>(self)->updateTitle(); }), this);
    // The page's own script may close its window.
    g_signal_connect_swapped(
        m_pages->getFirst(), "close",
        G_CALLBACK(+[](gpointer self) { static_cast<WebWindowGtk*>(self)->m_listener.windowClosed(); }), this);
    webkit_web_view_load_uri(m_pages->getFirst(), url.c_str());
}

void WebWindowGtk::updateTitle() {
    const char* url = m_pages ? webkit_web_view_get_uri(m_pages->getTop()) : nullptr;
    GUri* uri = url ? g_uri_parse(url, G_URI_FLAGS_NONE, nullptr) : nullptr;
    gtk_window_set_title(m_window, uri ? g_uri_get_host(uri) : nullptr);
    g_clear_pointer(&uri, g_uri_unref);
}

} // namespace engine
