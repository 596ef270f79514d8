#include "engine/core/Scene.h"
#include "engine/ui/WebView.h"
#include "tests/engine/platform/gtk/WindowTest.h"
#include "tests/support/TemporaryHome.h"

#include <gmock/gmock.h>
#include <libsoup/soup.h>

using namespace engine;
using engine::experimental::ui::WebView;
using testing::Contains;
using testing::ElementsAre;

namespace {

/// Pages from a server on the loopback device, in a web view that fills the upper half of the window.
class NativeWebViewGtkTest : public WindowTest {
protected:
    void SetUp() override {
        WindowTest::SetUp();
        surface().makeCurrent();
        m_server = soup_server_new(nullptr, nullptr);
        soup_server_add_handler(m_server, nullptr, answer, nullptr, nullptr);
        ASSERT_TRUE(soup_server_listen_local(m_server, 0, SOUP_SERVER_LISTEN_IPV4_ONLY, nullptr));
        GSList* addresses = soup_server_get_uris(m_server);
        m_address = "http://127.0.0.1:" + std::to_string(g_uri_get_port(static_cast<GUri*>(addresses->data)));
        g_slist_free_full(addresses, [](gpointer uri) { g_uri_unref(static_cast<GUri*>(uri)); });

        Scene* scene = Scene::create();
        m_webView = WebView::create();
        m_webView->setContentSize({640, 569});
        m_webView->setPosition({320, 569 + 284.5f});
        m_webView->setOnShouldStartLoading([this](WebView*, const std::string& url) {
            record("to ", url);
            return !url.starts_with("own:");
        });
        m_webView->setOnDidFinishLoading([this](WebView*, const std::string& url) { record("at ", url); });
        m_webView->setOnDidFailLoading([this](WebView*, const std::string& url) { record("not at ", url); });
        m_webView->setOnJsCallback([this](WebView*, const std::string& url) { record("said ", url); });
        m_webView->setJavascriptInterfaceScheme("tell");
        scene->addChild(m_webView);
        Director::getInstance()->runWithScene(scene);
        ASSERT_TRUE(waitForPicture());
    }

    ~NativeWebViewGtkTest() override {
        endEngine();
        g_clear_object(&m_server);
    }

    void load(const std::string& path) {
        m_events.clear();
        m_webView->loadUrl(m_address + path);
    }

    bool waitForEvent(const std::string& event) {
        return waitUntil([&] { return !m_events.empty() && m_events.back() == event; });
    }

    /// Long enough for what should not come.
    void waitABit() const {
        const gint64 end = g_get_monotonic_time() + G_USEC_PER_SEC / 2;
        waitUntil([end] { return g_get_monotonic_time() > end; });
    }

    bool waitForColor(int x, int y, const Color4B& color) const {
        return waitUntil([&] { return readScreen(x, y, 1, 1).front() == color; });
    }

    SoupServer* m_server = nullptr;
    WebView* m_webView = nullptr;
    std::string m_address;
    std::vector<std::string> m_events;

private:
    void record(const std::string& what, std::string url) {
        if (url.starts_with(m_address))
            url.erase(0, m_address.size());
        m_events.push_back(what + url);
    }

    static void answer(SoupServer*, SoupServerMessage* message, const char* path, GHashTable*, gpointer) {
        const std::string name = path;
        if (name == "/moved") {
            soup_server_message_set_redirect(message, SOUP_STATUS_FOUND, "/green");
        } else if (name == "/signed-in") {
            soup_server_message_set_redirect(message, SOUP_STATUS_FOUND, "own:token");
        } else if (name == "/never") {
            soup_server_message_pause(message);
        } else {
            const std::string opener = "<body style='background:#0000ff; height:100vh' onclick='openWindow()'>"
                                       "<script>function openWindow() { const w = ";
            const std::string page =
                name == "/opener"   ? opener + "window.open('/green') }</script>"
                : name == "/teller" ? opener + "window.open('own:link') }</script>"
                : name == "/filler" ? opener + "window.open(''); w.document.write(\"<body style='background:"
                                               "#ff0000; height:100vh' onclick='window.close()'>\") }</script>"
                : name == "/wide"   ? "<body style='margin:0; background:#0000ff'><div "
                                      "style='width:900px; height:2000px; background:#00ff00'></div>"
                                    : "<body style='margin:0; background:#00ff00'>"
                                      "<a href='own:link' style='display:block; width:100%; height:100vh'></a>";
            soup_server_message_set_status(message, SOUP_STATUS_OK, nullptr);
            soup_server_message_set_response(message, "text/html", SOUP_MEMORY_COPY, page.data(), page.size());
        }
    }
};

const Color4B RED(255, 0, 0, 255);
const Color4B GREEN(0, 255, 0, 255);
const Color4B BLUE(0, 0, 255, 255);

} // namespace

TEST_F(NativeWebViewGtkTest, ShowsAPageAfterItsRedirect) {
    load("/moved");
    ASSERT_TRUE(waitForEvent("at /green")) << testing::PrintToString(m_events);
    EXPECT_THAT(m_events, ElementsAre("to /moved", "to /green", "at /green"));
    EXPECT_TRUE(waitForColor(180, 320, GREEN));
    EXPECT_NE(readScreen(180, 340, 1, 1).front(), GREEN); // below the view
    m_webView->setVisible(false);
    EXPECT_TRUE(waitForColor(180, 320, Color4B(0, 0, 0, 255)));
}

TEST_F(NativeWebViewGtkTest, ShowsAPageThatWasLoadedOutOfSight) {
    surface().makeCurrent();
    for (const bool isHidden : {true, false}) { // or only without a place yet
        WebView* webView = WebView::create();
        webView->setContentSize({200, 90});
        webView->setPosition({isHidden ? 160.0f : 480.0f, 200});
        webView->setVisible(!isHidden);
        bool isLoaded = false;
        webView->setOnDidFinishLoading([&](WebView*, const std::string&) { isLoaded = true; });
        webView->loadUrl(m_address + "/green");
        m_webView->getParent()->addChild(webView);
        ASSERT_TRUE(waitUntil([&] { return isLoaded; }));
        webView->setVisible(true);
        webView->setOnDidFinishLoading(nullptr);
    }
    EXPECT_TRUE(waitForColor(94, 550, GREEN));
    EXPECT_TRUE(waitForColor(281, 550, GREEN));
}

TEST_F(NativeWebViewGtkTest, StaysWhereItIsWhenANavigationIsRefused) {
    load("/green");
    ASSERT_TRUE(waitForEvent("at /green") && waitForColor(180, 320, GREEN));
    m_events.clear();
    input("mousemove 180 100 click 1");
    ASSERT_TRUE(waitForEvent("to own:link"));
    waitABit();
    EXPECT_THAT(m_events, ElementsAre("to own:link"));

    load("/signed-in");
    ASSERT_TRUE(waitForEvent("to own:token"));
    waitABit();
    EXPECT_THAT(m_events, ElementsAre("to /signed-in", "to own:token"));
    EXPECT_TRUE(waitForColor(180, 320, GREEN));

    load("/green"); // and it still tells of the next page
    EXPECT_TRUE(waitForEvent("at /green"));
}

TEST_F(NativeWebViewGtkTest, ReportsAFailureOnce) {
    soup_server_disconnect(m_server);
    load("/gone");
    ASSERT_TRUE(waitForEvent("not at /gone"));
    waitABit();
    EXPECT_THAT(m_events, ElementsAre("to /gone", "not at /gone"));
}

TEST_F(NativeWebViewGtkTest, MakesAWidePageFit) {
    m_webView->setScalesPageToFit(true);
    load("/wide");
    ASSERT_TRUE(waitForEvent("at /wide"));
    EXPECT_TRUE(waitForColor(360, 100, BLUE)); // 900 of 980 points are green
    EXPECT_EQ(readScreen(330, 100, 1, 1).front(), GREEN);
}

TEST_F(NativeWebViewGtkTest, GoesWithItsMenuInTheMiddleOfAFrame) {
    load("/green");
    ASSERT_TRUE(waitForEvent("at /green") && waitForColor(180, 320, GREEN));
    input("mousemove 180 100 click 3");
    ASSERT_TRUE(waitUntil([&] { return readScreen(190, 110, 1, 1).front() != GREEN; })); // it covers the page
    EXPECT_TRUE(keepsContext([&] { m_webView->removeFromParent(); }));
}

TEST_F(NativeWebViewGtkTest, ShowsContentWithWhatLiesBesideIt) {
    const TemporaryHome home;
    home.write("two words/style.css", "body { background: #ff0000 }");
    const std::string page = "<link rel='stylesheet' href='style.css'><body>";
    const std::string file = home.write("two words/100%.html", page);
    const std::string folder = home.path() + "two words";
    const std::function<void()> loads[] = {
        [&] { m_webView->loadHTMLString(page, folder); },
        [&] { m_webView->loadFile(file); },
        [&] { m_webView->loadData(std::as_bytes(std::span(page)), "text/html", "UTF-8", folder); },
    };
    for (const auto& loadPage : loads) {
        load("/green");
        ASSERT_TRUE(waitForEvent("at /green") && waitForColor(180, 320, GREEN));
        loadPage();
        EXPECT_TRUE(waitForColor(180, 320, RED)) << testing::PrintToString(m_events);
    }
}

TEST_F(NativeWebViewGtkTest, ShowsAnEmptyPageForEmptyContent) {
    const std::function<void()> loads[] = {
        [&] { m_webView->loadHTMLString("", ""); },
        [&] { m_webView->loadFile(""); },
        [&] { m_webView->loadData({}, "image/png", "", ""); },
    };
    for (const auto& loadNothing : loads) {
        load("/green");
        ASSERT_TRUE(waitForEvent("at /green") && waitForColor(180, 320, GREEN));
        loadNothing();
        EXPECT_TRUE(waitForColor(180, 320, Color4B::WHITE)) << testing::PrintToString(m_events);
    }
}

TEST_F(NativeWebViewGtkTest, ShowsTheWindowsOfScriptsUntilTheyClose) {
    load("/opener");
    ASSERT_TRUE(waitForEvent("at /opener") && waitForColor(180, 320, BLUE));
    input("mousemove 180 100 click 1");
    EXPECT_TRUE(waitForEvent("at /green")) << testing::PrintToString(m_events);
    EXPECT_THAT(m_events, Contains("to /green")); // the listener could have refused it

    load("/filler"); // ends the window too
    ASSERT_TRUE(waitForEvent("at /filler") && waitForColor(180, 320, BLUE));
    input("mousemove 181 100 mousemove 180 100 click 1");
    ASSERT_TRUE(waitForColor(180, 320, RED)) << "the script couldn't write into its window";
    input("mousemove 181 100 mousemove 180 100 click 1"); // which closes it
    ASSERT_TRUE(waitForColor(180, 320, BLUE));
    input("mousemove 181 100 mousemove 180 100 click 1");
    ASSERT_TRUE(waitForColor(180, 320, RED));
    ASSERT_TRUE(m_webView->canGoBack());
    m_webView->goBack();
    EXPECT_TRUE(waitForColor(180, 320, BLUE));
}

TEST_F(NativeWebViewGtkTest, OpensNoWindowForWhatIsRefused) {
    load("/teller");
    ASSERT_TRUE(waitForEvent("at /teller") && waitForColor(180, 320, BLUE));
    input("mousemove 180 100 click 1");
    ASSERT_TRUE(waitForEvent("to own:link"));
    waitABit();
    EXPECT_EQ(readScreen(180, 320, 1, 1).front(), BLUE);
}

TEST_F(NativeWebViewGtkTest, GoesBackAndForthAndRunsScripts) {
    EXPECT_FALSE(m_webView->canGoBack());
    for (const std::string path : {"/one", "/two"}) {
        load(path);
        ASSERT_TRUE(waitForEvent("at " + path));
    }
    EXPECT_TRUE(m_webView->canGoBack() && !m_webView->canGoForward());
    m_webView->goBack();
    ASSERT_TRUE(waitForEvent("at /one")) << testing::PrintToString(m_events);
    EXPECT_TRUE(!m_webView->canGoBack() && m_webView->canGoForward());
    m_webView->goForward();
    ASSERT_TRUE(waitForEvent("at /two"));
    m_events.clear();
    m_webView->reload();
    ASSERT_TRUE(waitForEvent("at /two"));
    m_events.clear();

    m_webView->evaluateJS("document.title = 'ä'; location = 'tell:' + document.title.length");
    ASSERT_TRUE(waitForEvent("said tell:1"));
    load("/never");
    ASSERT_TRUE(waitForEvent("to /never"));
    m_webView->stopLoading();
    waitABit();
    EXPECT_THAT(m_events, ElementsAre("to /never"));
}
