#include "app/account/OauthWebWiew.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/ReturnUrl.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"
#include "engine/ui/Button.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/WebView.h"

using namespace engine;
using engine::experimental::ui::WebView;

namespace {

constexpr char RETURN_ADDRESS[] = "brindlemar://camera/";
constexpr float EDGE_DISTANCE = 30; // of what stands in the top bar
constexpr float HIDE_DELAY = 1;     // seconds

} // namespace

OauthWebWiew* OauthWebWiew::create(const Size& size, const std::string& url) {
    auto page = makeRef<OauthWebWiew>();
    if (!page->init())
        return nullptr;
    page->setContentSize(size);
    ui::ImageView* background = ui::ImageView::create(BACKGROUND_IMAGE);
    background->setPosition(Vec2(size.width / 2, size.height / 2));
    page->addChild(background, -1);
    page->addTopBar();
    page->addWebView(url);
    return page.autorelease();
}

void OauthWebWiew::addTopBar() {
    const Size& size = getContentSize();
    ui::Layout* bar = ui::Layout::create();
    bar->setContentSize({size.width, TOP_BAR_HEIGHT});
    bar->setPosition(Vec2(0, size.height - TOP_BAR_HEIGHT - StatusBarHeight));
    addChild(bar, 100);

    ui::Button* backButton = ui::Button::create("pub_back.png");
    backButton->setPosition(Vec2(backButton->getContentSize().width / 2 + EDGE_DISTANCE, TOP_BAR_HEIGHT / 2));
    backButton->setClickCallback([this](Ref*) { onBackClick(); });
    bar->addChild(backButton);

    m_loadingImage = ui::ImageView::create("Tools/loading.png");
    m_loadingImage->setScale(0.8F);
    m_loadingImage->setPosition(
        Vec2(size.width - m_loadingImage->getContentSize().width / 2 - EDGE_DISTANCE, TOP_BAR_HEIGHT / 2));
    m_loadingImage->runAction(RepeatForever::create(RotateBy::create(1, 360)));
    bar->addChild(m_loadingImage);
}

void OauthWebWiew::addWebView(const std::string& url) {
    const Size& size = getContentSize();
    WebView* webView = WebView::create();
    m_webView = webView;
    webView->setAnchorPoint({0, 0});
    webView->setContentSize({size.width, size.height - TOP_BAR_HEIGHT - StatusBarHeight});
    webView->setScalesPageToFit(true);
    webView->setVisible(false);
    webView->setOnShouldStartLoading([this](WebView*, const std::string& next) { return onShouldStartLoading(next); });
    webView->setOnDidFinishLoading([this](WebView*, const std::string&) { showPage(); });
    webView->setOnDidFailLoading([this](WebView*, const std::string&) { showPage(); });
    addChild(webView, 10);
    webView->loadUrl(url);
}

bool OauthWebWiew::onShouldStartLoading(const std::string& url) {
    if (!url.starts_with(RETURN_ADDRESS))
        return true;
    takeReturnUrl(url);
    removeFromParent();
    return false;
}

void OauthWebWiew::showPage() {
    m_webView->setVisible(true);
    scheduleOnce([this](float) { m_loadingImage->setVisible(false); }, HIDE_DELAY, "hideLoadingImage");
}

void OauthWebWiew::onBackClick() {
    ReturnUrlQuery = "type=&uuid="; // the answer of a user who gave up
    removeFromParent();
}
