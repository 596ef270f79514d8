#pragma once

#include "engine/ui/Layout.h"

#include <string>

/// A web page inside the program, for systems without a web window of their own. It closes itself when the page leads
/// back into the program, and by its back button; either leaves an answer in `ReturnUrlQuery`. Main thread only.
class OauthWebWiew : public engine::ui::Layout {
public:
    static OauthWebWiew* create(const engine::Size& size, const std::string& url);

private:
    void addTopBar();
    void addWebView(const std::string& url);

    bool onShouldStartLoading(const std::string& url);
    void showPage();
    void onBackClick();

    // Children
    engine::ui::Widget* m_loadingImage = nullptr;
    engine::ui::Widget* m_webView = nullptr;
};
