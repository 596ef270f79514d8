#pragma once

#include <gtk/gtk.h>
#include <webkit/webkit.h>

#include <functional>
#include <string>
#include <vector>

namespace engine {

/// A web view with the windows that its pages opened, the newest on top. Scripts can fill, move and close them, as in a
/// browser. Main thread only.
class PageStack {
public:
    /// May destroy the stack.
    using IsWanted = std::function<bool(const std::string& url)>;
    /// Connects the owner to the signals of a new web view, and gives the widget to show: the view, or one around it.
    using Prepare = std::function<GtkWidget*(WebKitWebView* webView)>;

    /// `isWanted` is asked before each navigation. The stack ends all signals that come with `owner` as their data.
    PageStack(WebKitWebView* first, gpointer owner, IsWanted isWanted, Prepare prepare);
    ~PageStack();
    PageStack(const PageStack&) = delete;
    PageStack& operator=(const PageStack&) = delete;

    GtkWidget* getWidget() const { return m_widget; }
    WebKitWebView* getFirst() const { return m_pages.front().webView; }
    WebKitWebView* getTop() const { return m_pages.back().webView; }
    bool hasWindows() const { return m_pages.size() > 1; }
    void closeWindows();
    void closeTopWindow();

private:
    struct Page {
        WebKitWebView* webView;
        GtkWidget* widget;
    };

    void add(WebKitWebView* webView);
    void close(const WebKitWebView* webView);
    GtkWidget* createWindow(WebKitWebView* opener, WebKitNavigationAction* action);
    gboolean decideNavigation(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type) const;

    GtkWidget* m_widget;
    gpointer m_owner;
    IsWanted m_isWanted;
    Prepare m_prepare;
    std::vector<Page> m_pages;
};

} // namespace engine
