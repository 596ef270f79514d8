#include "app/ui/widgets/CurrentTimeText.h"
#include "app/ui/widgets/CustomText.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/platform/Clock.h"
#include "engine/ui/Layout.h"
#include "tests/support/ShellTest.h"

#include <cstdlib>

using namespace engine;

namespace {

class TextWidgetsTest : public ShellTest {};

constexpr char LONG_TEXT[] = "View and control your any IP cameras and DIY your smart home";

} // namespace

TEST_F(TextWidgetsTest, BoxFollowsTheFontOnceItWraps) {
    CustomText* text = CustomText::create(LONG_TEXT, AppFontFile, 22);
    text->setAutoHeight(true);
    EXPECT_EQ(text->getLabelDimensions(), Size());
    text->setUseRendererSize(false);
    text->setLabelDimensions({200, 1});
    const float small = text->getContentSize().height;
    EXPECT_EQ(small, text->measureHeight(200));
    text->setFontSize(32);
    EXPECT_GT(text->getContentSize().height, small);
    EXPECT_EQ(text->getContentSize().width, 200);
}

TEST_F(TextWidgetsTest, TemplateGrowsWithATextThatIsTooWide) {
    UITemplateLayout* title = UITemplateLayout::create();
    title->loadTitle({640, 60}, "Alert");
    EXPECT_EQ(title->getContentSize(), Size(640, 60));
    EXPECT_EQ(title->getTitle()->getPosition(), Vec2(320, 30));

    UITemplateLayout* wrapped = UITemplateLayout::create();
    wrapped->loadTitle({640, 60}, LONG_TEXT);
    const Size text = wrapped->getTitle()->getContentSize();
    EXPECT_EQ(text.width, 576);
    EXPECT_GT(text.height, 60);
    EXPECT_EQ(wrapped->getContentSize(), Size(640, text.height));
    EXPECT_EQ(wrapped->getTitle()->getPosition(), Vec2(320, text.height / 2));
    wrapped->setLeftText("there is none");
}

TEST_F(TextWidgetsTest, StacksChildrenInWholePoints) {
    Node* node = Node::create();
    node->addChild(createLayoutWithSize({10, 30.6f}));
    node->addChild(createLayoutWithSize({10, 40.7f}));
    layoutChildrenVertically(node);
    EXPECT_EQ(node->getContentSize().height, 70);
    EXPECT_EQ(node->getChildren().front()->getPositionY(), 39);
    EXPECT_EQ(node->getChildren().back()->getPositionY(), -1);
    layoutChildrenVertically(nullptr);
}

TEST_F(TextWidgetsTest, CutsLongTextsBetweenCharacters) {
    EXPECT_EQ(ellipsizeText("Door", 24, 180), "Door");
    EXPECT_EQ(ellipsizeText("Door", 24, 1), "...");
    const std::string name = "玄関のカメラ、北側、二階";
    const std::string cut = ellipsizeText(name, 24, 180);
    const std::string kept = cut.substr(0, cut.size() - 3);
    EXPECT_EQ(cut.substr(kept.size()), "...");
    EXPECT_GT(kept.size(), 0u);
    EXPECT_EQ(kept.size() % 3, 0u); // each of these characters has three bytes
    EXPECT_EQ(name.compare(0, kept.size(), kept), 0);
}

TEST_F(TextWidgetsTest, ClockShowsTheTimeUntilStopped) {
    struct FixedClock : Clock {
        TimePoint now() const override { return TimePoint(std::chrono::seconds(seconds)); }
        std::int64_t seconds = 1105002303; // 2005-01-06 09:05:03 UTC
    } clock;
    ::setenv("TZ", "UTC", 1);
    ::tzset();
    Clock::setInstance(&clock);
    CurrentTimeText* text = CurrentTimeText::create(AppFontFile, SmallFontSize);
    EXPECT_EQ(text->getString(), "01/06/05 09:05:03");
    EXPECT_EQ(CurrentTimeText::formatNow(CurrentTimeText::Format::TIME), "09:05:03");
    scene->addChild(text);
    const auto stringAfter = [&](int seconds) {
        clock.seconds += seconds;
        text->update(0);
        return text->getString();
    };
    EXPECT_EQ(stringAfter(1), "01/06/05 09:05:04");
    text->setStopped(true);
    EXPECT_EQ(stringAfter(1), "01/06/05 09:05:04");
    text->setStopped(false);
    EXPECT_EQ(stringAfter(1), "01/06/05 09:05:06");
    Clock::setInstance(nullptr);
}
