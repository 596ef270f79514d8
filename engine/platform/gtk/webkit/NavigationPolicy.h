#pragma once

#include <webkit/webkit.h>

#include <functional>
#include <string>

namespace engine {

/// Answers the signal "decide-policy" of a web view that has no other window beside it: pages for a new one open in the
/// view itself. `isWanted` is asked before each navigation and may destroy the view's owner.
gboolean decideNavigation(WebKitWebView* webView, WebKitPolicyDecision* decision, WebKitPolicyDecisionType type,
                          const std::function<bool(const std::string& url)>& isWanted);

/// Lets the view itself open what its scripts want in a window of their own.
void openNewWindowsHere(WebKitWebView* webView);

} // namespace engine
