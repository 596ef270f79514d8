#include "engine/platform/gtk/webkit/NavigationPolicy.h"

namespace engine {

gboolean decideNavigation(WebKitWebView* webView, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type,
                          const std::function<bool(const std::string& url)>& isWanted) {
    if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE)
        return false; // WebKit's own answer will do
    WebKitNavigationAction* action =
        webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    WebKitURIRequest* request = webkit_navigation_action_get_request(action);
    if (type == WEBKIT_POLICY_DECISION_TYPE_NEW_WINDOW_ACTION) { // asked about again in the view
        webkit_policy_decision_ignore(decision);
        webkit_web_view_load_request(webView, request);
    } else if (isWanted(webkit_uri_request_get_uri(request))) {
        webkit_policy_decision_use(decision);
    } else {
        webkit_policy_decision_ignore(decision);
    }
    return true;
}

void openNewWindowsHere(WebKitWebView* webView) {
    g_signal_connect(webView, "create",
                     G_CALLBACK(+[](WebKitWebView* view, WebKitNavigationAction* action, gpointer) -> GtkWidget* {
                         WebKitURIRequest* request = webkit_navigation_action_get_request(action);
                         const char* url = webkit_uri_request_get_uri(request);
                         if (url && *url && !g_str_equal(url, "about:blank")) // the page would lose itself for nothing
                             webkit_web_view_load_request(view, request);
                         return nullptr;
                     }),
                     nullptr);
}

} // namespace engine
