#include "engine/platform/NativeWebView.h"

#include "engine/platform/FileUtils.h"

#include <glib.h>
#include <strings.h>

#include <filesystem>

namespace engine {

namespace {

/// Of the path only spaces are escaped: callers may have escaped the rest themselves.
std::string toBaseUrl(const std::string& path) {
    std::string url = path.starts_with('/') ? path : FileUtils::getInstance()->getResourcePath() + path;
    for (std::size_t space = 0; (space = url.find(' ', space)) != std::string::npos;)
        url.replace(space, 1, "%20");
    if (!url.ends_with('/'))
        url += '/';
    return "file://" + url;
}

bool hasScheme(const std::string& url, const std::string& scheme) {
    return !scheme.empty() && url.size() > scheme.size() && url[scheme.size()] == ':' &&
           ::strncasecmp(url.c_str(), scheme.c_str(), scheme.size()) == 0;
}

} // namespace

NativeWebView::~NativeWebView() = default;

void NativeWebView::loadFile(const std::string& path) {
    if (path.empty()) { // which has no absolute form
        loadHTMLString("", "");
        return;
    }
    char* url = g_filename_to_uri(std::filesystem::absolute(path).c_str(), nullptr, nullptr);
    loadUrl(url);
    g_free(url);
}

void NativeWebView::loadHTMLString(const std::string& html, const std::string& basePath) {
    loadContent(std::as_bytes(std::span(html)), "text/html", "UTF-8", toBaseUrl(basePath));
}

void NativeWebView::loadData(std::span<const std::byte> data, const std::string& mimeType, const std::string& encoding,
                             const std::string& basePath) {
    loadContent(data, mimeType, encoding, toBaseUrl(basePath));
}

bool NativeWebView::isNavigationWanted(const std::string& url) {
    if (!hasScheme(url, m_messageScheme))
        return m_listener.shouldStartLoading(url);
    m_listener.onJsCallback(url);
    return false;
}

} // namespace engine
