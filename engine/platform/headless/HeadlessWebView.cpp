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
    if (!isNavigationWanted(url))
        return false;
    if (!m_history.empty())
        m_history.resize(++m_current);
    m_history.push_back(url);
    return true;
}

void HeadlessWebView::goTo(std::size_t page) {
    if (page < m_history.size() && isNavigationWanted(m_history[page]))
        m_current = page;
}

void HeadlessWebView::loadContent(std::span<const std::byte> data, const std::string& /*mimeType*/,
                                  const std::string& /*encoding*/, const std::string& baseUrl) {
    if (navigate(baseUrl))
        m_content.assign(reinterpret_cast<const char*>(data.data()), data.size());
}

} // namespace engine
