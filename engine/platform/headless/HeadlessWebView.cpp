#include "engine/platform/headless/HeadlessWebView.h"

#include "engine/platform/headless/HeadlessSurfaceView.h"

#include <utility>

namespace engine {

HeadlessWebView::HeadlessWebView(Listener& listener, std::shared_ptr<HeadlessViews> views)
    : NativeWebView(listener),
      m_views(std::move(views)) {
    m_views->webViews.push_back(this);
}

HeadlessWebView::~HeadlessWebView() {
    std::erase(m_views->webViews, this);
}

bool HeadlessWebView::navigate(const std::string& url) {
    if (!m_listener.shouldStartLoading(url))
        return false;
    m_url = url;
    return true;
}

} // namespace engine
