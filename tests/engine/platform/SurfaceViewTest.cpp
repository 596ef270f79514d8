#include "engine/platform/SurfaceView.h"

#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/IMEDelegate.h"
#include "tests/support/EngineTest.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

/// Holds the engine's keyboard and writes down what comes from it.
class TextTaker : public IMEDelegate {
public:
    TextTaker() { attachWithIME(); }
    bool canAttachWithIME() override { return true; }
    void insertText(const char* text, std::size_t length) override { m_log.emplace_back(text, length); }
    void deleteBackward() override { m_log.push_back("<-"); }
    void keyboardWillShow(IMEKeyboardNotificationInfo& info) override { note("will show", info); }
    void keyboardDidShow(IMEKeyboardNotificationInfo& info) override { note("did show", info); }
    void keyboardWillHide(IMEKeyboardNotificationInfo& info) override { note("will hide", info); }
    void keyboardDidHide(IMEKeyboardNotificationInfo& info) override { note("did hide", info); }

    std::vector<std::string> m_log;
    IMEKeyboardNotificationInfo m_lastNotice;

private:
    void note(const char* notice, const IMEKeyboardNotificationInfo& info) {
        m_log.push_back(notice);
        m_lastNotice = info;
    }
};

class SurfaceViewTest : public EngineTest {
protected:
    TextTaker m_taker;
};

void expectNear(const Rect& actual, const Rect& expected) {
    EXPECT_NEAR(actual.origin.x, expected.origin.x, 0.01f);
    EXPECT_NEAR(actual.origin.y, expected.origin.y, 0.01f);
    EXPECT_NEAR(actual.size.width, expected.size.width, 0.01f);
    EXPECT_NEAR(actual.size.height, expected.size.height, 0.01f);
}

} // namespace

TEST(SurfaceView, CountsWholePoints) {
    const auto surface = HeadlessSurfaceView::create({414.5f, 736}, 3);
    ASSERT_TRUE(surface);
    EXPECT_EQ(surface->getWidth(), 1242);
    EXPECT_EQ(surface->getHeight(), 2208);
}

TEST_F(SurfaceViewTest, TellsWhereTheKeyboardLies) {
    surface().setKeyboardFrame({0, 451, 375, 216}, 0.25f);
    surface().setKeyboardShown(true);
    EXPECT_TRUE(surface().isKeyboardShown());
    expectNear(m_taker.m_lastNotice.begin, {0, -368.53f, 640, 368.53f});
    expectNear(m_taker.m_lastNotice.end, {0, 0, 640, 368.53f});
    EXPECT_FLOAT_EQ(m_taker.m_lastNotice.duration, 0.25f);

    surface().doAnimationWhenAnotherEditBeClicked();
    surface().setKeyboardShown(false);
    EXPECT_FALSE(surface().isKeyboardShown());
    EXPECT_THAT(m_taker.m_log, ElementsAre("will show", "did show", "will show", "will hide", "did hide"));
}

TEST_F(SurfaceViewTest, KeyboardOfADesktopCoversNothing) {
    surface().setKeyboardShown(true);
    EXPECT_LT(m_taker.m_lastNotice.end.getMaxY(), 0);
}

TEST_F(SurfaceViewTest, KeyboardReachesBelowADesignThatIsCut) {
    view().setDesignResolutionSize(640, 1139, ResolutionPolicy::FIXED_WIDTH); // 0.38 pixels too high on either side
    surface().setKeyboardFrame({0, 451, 375, 216}, 0);
    surface().setKeyboardShown(true);
    expectNear(m_taker.m_lastNotice.end, {0, 0, 640, (432 + 0.3828f) / 1.171875f});
}

TEST_F(SurfaceViewTest, SlidesOutOfTheKeyboardsWay) {
    surface().doAnimationWhenKeyboardMove(0.25f, 300);
    EXPECT_NEAR(surface().getLift(), 175.83f, 0.01f);
    EXPECT_FLOAT_EQ(surface().getLiftDuration(), 0.25f);
    surface().doAnimationWhenKeyboardMove(0.25f, -10);
    EXPECT_EQ(surface().getLift(), 0);
}

TEST_F(SurfaceViewTest, ComposedTextArrivesOnce) {
    surface().setMarkedText("にほ");
    surface().insertText("日本");
    surface().unmarkText();
    surface().setMarkedText("か");
    surface().unmarkText();
    surface().unmarkText();
    surface().setMarkedText("き");
    surface().deleteBackward();
    surface().unmarkText();
    EXPECT_THAT(m_taker.m_log, ElementsAre("日本", "か", "<-"));
}

TEST_F(SurfaceViewTest, FingersThatAreLostAreCancelled) {
    std::vector<std::string> events;
    auto listener = EventListenerTouchOneByOne::create();
    listener->onTouchBegan = [&](Touch*, Event*) { return events.push_back("began"), true; };
    listener->onTouchMoved = [&](Touch*, Event*) { events.push_back("moved"); };
    listener->onTouchEnded = [&](Touch*, Event*) { events.push_back("ended"); };
    listener->onTouchCancelled = [&](Touch*, Event*) { events.push_back("cancelled"); };
    Director::getInstance()->getEventDispatcher()->addListenerWithFixedPriority(listener, 1);

    surface().touchBegan(1, {10, 10});
    surface().touchBegan(2, {20, 20});
    surface().touchEnded(2, {20, 20});
    surface().cancelTouches();
    surface().touchMoved(1, {11, 11});
    surface().touchEnded(1, {11, 11});
    EXPECT_THAT(events, ElementsAre("began", "began", "ended", "cancelled"));
}
