#include "engine/platform/gtk/webkit/PageStack.h"

#include "engine/platform/gtk/GLContextKeeper.h"

#include <algorithm>
#include <utility>

namespace engine {

namespace {

PageStack* toStack(gpointer data) {
    return static_cast<PageStack*>(data);
}

void keepUntilIdle(WebKitWebView* webView) {
    const auto release = [](gpointer kept) -> gboolean {
        const GLContextKeeper context; // from the page's menus
        g_object_unref(kept);
        return G_SOURCE_REMOVE;
    };
    g_idle_add(release, g_object_ref(webView));
}

/// Left alone, WebKit saves whatever a page hands it, and asks nobody. A session may serve several stacks.
void refuseDownloads(WebKitNetworkSession* session) {
    const auto cancel = +[](WebKitNetworkSession*, WebKitDownload* download) { webkit_download_cancel(download); };
    g_signal_handlers_disconnect_by_func(session, reinterpret_cast<gpointer>(cancel), nullptr);
    g_signal_connect(session, "download-started", G_CALLBACK(cancel), nullptr);
}

} // namespace

PageStack::PageStack(WebKitWebView* first, gpointer owner, IsWanted isWanted, Prepare prepare)
    : m_widget(GTK_WIDGET(g_object_ref_sink(gtk_stack_new()))),
      m_owner(owner),
      m_isWanted(std::move(isWanted)),
      m_prepare(std::move(prepare)) {
    refuseDownloads(webkit_web_view_get_network_session(first)); // which its windows share
    add(first);
}

PageStack::~PageStack() {
    closeWindows();
    const GLContextKeeper context; // from the page's menus
    WebKitWebView* first = getFirst();
    g_signal_handlers_disconnect_by_data(first, this);
    g_signal_handlers_disconnect_by_data(first, m_owner);
    gtk_stack_remove(GTK_STACK(m_widget), m_pages.front().widget);
    g_object_unref(first);
    g_object_unref(m_widget);
}

void PageStack::add(WebKitWebView* webView) {
    g_object_ref_sink(webView);
    g_signal_connect(webView, "create",
                     G_CALLBACK(+[](WebKitWebView* opener, WebKitNavigationAction* action, gpointer self) {
                         return toStack(self)->createWindow(opener, action);
                     }),
                     this);
    g_signal_connect(webView, "decide-policy",
                     G_CALLBACK(+[](WebKitWebView*, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type,
                                    gpointer self) { return toStack(self)->decideNavigation(decision, type); }),
                     this);
    GtkWidget* widget = m_prepare(webView);
    m_pages.push_back({webView, widget});
    gtk_stack_add_child(GTK_STACK(m_widget), widget);
    gtk_stack_set_visible_child(GTK_STACK(m_widget), widget);
}

GtkWidget* PageStack::createWindow(WebKitWebView* opener, WebKitNavigationAction* action) {
    const char* url = webkit_uri_request_get_uri(webkit_navigation_action_get_request(action));
    keepUntilIdle(opener); // WebKit goes on with it after this signal, also when the stack has ended
    // An address that is a message to the program would leave an empty window behind.
    const IsWanted isWanted = m_isWanted; // may end this object
    if (url && *url && !isWanted(url))
        return nullptr;
    auto* webView = WEBKIT_WEB_VIEW(g_object_new(WEBKIT_TYPE_WEB_VIEW, "related-view", opener, nullptr));
    add(webView);
    g_signal_connect(webView, "close",
                     G_CALLBACK(+[](WebKitWebView* closed, gpointer self) { toStack(self)->close(closed); }), this);
    gtk_widget_grab_focus(GTK_WIDGET(webView));
    return GTK_WIDGET(webView);
}

gboolean PageStack::decideNavigation(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type) const {
    if (type != WEBKIT_POLICY_DECISION_TYPE_NAVIGATION_ACTION)
        return false; // WebKit's own answer will do; `createWindow` asks about new windows
    WebKitNavigationAction* action =
        webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    const IsWanted isWanted = m_isWanted; // may end this object
    if (isWanted(webkit_uri_request_get_uri(webkit_navigation_action_get_request(action))))
        webkit_policy_decision_use(decision);
    else
        webkit_policy_decision_ignore(decision);
    return true;
}

void PageStack::close(const WebKitWebView* webView) {
    const auto page = std::ranges::find(m_pages, webView, &Page::webView);
    if (page == m_pages.end())
        return;
    const GLContextKeeper context;
    const Page closed = *page;
    m_pages.erase(page);
    g_signal_handlers_disconnect_by_data(closed.webView, this);
    g_signal_handlers_disconnect_by_data(closed.webView, m_owner);
    gtk_stack_set_visible_child(GTK_STACK(m_widget), m_pages.back().widget);
    gtk_widget_grab_focus(GTK_WIDGET(getTop()));
    gtk_stack_remove(GTK_STACK(m_widget), closed.widget);
    g_object_unref(closed.webView);
}

void PageStack::closeTopWindow() {
    if (hasWindows())
        close(getTop());
}

void PageStack::closeWindows() {
    while (hasWindows())
        close(getTop());
}

} // namespace engine
