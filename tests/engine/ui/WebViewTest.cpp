#include "engine/ui/WebView.h"

#include "engine/core/Scene.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/headless/HeadlessWebView.h"
#include "tests/support/EngineTest.h"

#include <gmock/gmock.h>

using namespace engine;
using engine::experimental::ui::WebView;
using testing::ElementsAre;

namespace {

class WebViewTest : public EngineTest {
protected:
    void SetUp() override {
        EngineTest::SetUp();
        m_scene = Scene::create();
        Director::getInstance()->runWithScene(m_scene);
        m_webView = WebView::create();
        m_webView->setContentSize({320, 400});
        m_webView->setPosition({320, 569});
        m_scene->addChild(m_webView);
    }

    HeadlessWebView& page() { return *surface().getWebViews().at(0); }

    Scene* m_scene = nullptr;
    WebView* m_webView = nullptr;
};

} // namespace

TEST_F(WebViewTest, LiesWhereTheWidgetIs) {
    m_webView->setVisible(false);
    m_webView->loadUrl("http://one/");
    host().refresh();
    EXPECT_FALSE(page().isVisible());

    m_webView->setVisible(true);
    host().refresh();
    EXPECT_TRUE(page().isVisible());
    const float scaleX = 375.0f / 640;
    const float scaleY = 667.0f / 1138;
    EXPECT_NEAR(page().getFrame().getMinX(), 160 * scaleX, 0.1f);
    EXPECT_NEAR(page().getFrame().getMinY(), 369 * scaleY, 0.1f);
    EXPECT_NEAR(page().getFrame().getMaxX(), 480 * scaleX, 0.1f);
    EXPECT_NEAR(page().getFrame().getMaxY(), 769 * scaleY, 0.1f);

    m_scene->setPosition({64, 0});
    host().refresh();
    EXPECT_NEAR(page().getFrame().getMinX(), 224 * scaleX, 0.1f);
}

TEST_F(WebViewTest, AsksAndReportsAndMayGoMeanwhile) {
    std::vector<std::string> events;
    m_webView->setOnShouldStartLoading([&](WebView*, const std::string& url) {
        events.push_back("to " + url);
        return !url.starts_with("own:");
    });
    m_webView->setOnDidFinishLoading([&](WebView*, const std::string& url) { events.push_back("at " + url); });
    m_webView->setOnDidFailLoading([&](WebView* webView, const std::string& url) {
        events.push_back("not at " + url);
        webView->removeFromParent();
    });
    m_webView->loadUrl("http://one/");
    page().finishLoading();
    EXPECT_FALSE(page().navigate("own:done"));
    EXPECT_TRUE(page().navigate("http://two/"));
    page().failLoading();
    EXPECT_THAT(events,
                ElementsAre("to http://one/", "at http://one/", "to own:done", "to http://two/", "not at http://two/"));
    host().refresh();
    EXPECT_TRUE(surface().getWebViews().empty());
}

TEST_F(WebViewTest, PassesOnWhatThePageSays) {
    std::vector<std::string> events;
    m_webView->setOnShouldStartLoading([&](WebView*, const std::string& url) {
        events.push_back("to " + url);
        return true;
    });
    m_webView->setOnJsCallback([&](WebView*, const std::string& url) { events.push_back("said " + url); });
    m_webView->loadUrl("tell:before"); // no message yet
    m_webView->setJavascriptInterfaceScheme("tell");
    EXPECT_FALSE(page().navigate("tell:me?more=1"));
    EXPECT_TRUE(page().navigate("teller://one/"));
    EXPECT_TRUE(page().navigate("tell"));
    EXPECT_THAT(events, ElementsAre("to tell:before", "said tell:me?more=1", "to teller://one/", "to tell"));
}

TEST_F(WebViewTest, ContentHasTheAddressOfItsDirectory) {
    ::setenv("BRINDLEMAR_RESOURCES", "/srv/all files", 1);
    FileUtils::destroyInstance();
    const std::pair<std::string, std::string> cases[] = {
        {"help pages", "file:///srv/all%20files/help%20pages/"},
        {"", "file:///srv/all%20files/"},
        {"/srv/two words here/", "file:///srv/two%20words%20here/"},
        {"/srv/done%20before", "file:///srv/done%20before/"},
    };
    for (const auto& [path, url] : cases) {
        m_webView->loadHTMLString("<p>", path);
        EXPECT_EQ(page().getUrl(), url);
    }
    m_webView->loadFile("/srv/100% new?.html");
    EXPECT_EQ(page().getUrl(), "file:///srv/100%25%20new%3F.html");
}
