#include "app/foundation/SGTime.h"
#include "app/ui/widgets/CircularImage.h"
#include "app/ui/widgets/EditDateView.h"
#include "app/ui/widgets/SelectTimeView.h"
#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventScroll.h"
#include "engine/platform/FileUtils.h"
#include "engine/platform/Image.h"
#include "engine/ui/ImageView.h"
#include "engine/ui/WheelScrolling.h"
#include "tests/support/ShellTest.h"

using namespace engine;

namespace {

class PickersTest : public ShellTest {
protected:
    EditDateView* showTime(EditDateView::Moment moment, int hour, int minute) {
        EditDateView* view = EditDateView::create(moment);
        const auto time = SGTime::create();
        time->m_hour = static_cast<std::uint16_t>(hour);
        time->m_minute = static_cast<std::uint16_t>(minute);
        view->setTime(*time);
        view->refresh();
        scene->addChild(view);
        host().refresh(2);
        return view;
    }

    /// Slowly, so that the wheel doesn't go on by itself.
    void turn(const Vec2& wheel, float way) {
        press(wheel);
        dragBy({0, way / 40}, 0);
        for (int i = 0; i < 4; ++i) {
            dragBy({0, way / 4});
            host().refresh(10);
        }
        lift();
        host().refresh(2);
    }

    static std::pair<int, int> timeOf(EditDateView* view) {
        const SGTime* time = view->getTime();
        return {time->m_hour, time->m_minute};
    }
};

constexpr Vec2 HOURS{220, 569};
constexpr Vec2 MINUTES{420, 569};
using Time = std::pair<int, int>;

} // namespace

TEST_F(PickersTest, WheelsTurnRoundAndRestOnWholeRows) {
    EditDateView* view = showTime(EditDateView::Moment::START, 23, 58);
    turn(MINUTES, 40);
    EXPECT_EQ(timeOf(view), Time(23, 58));
    turn(MINUTES, 60);
    EXPECT_EQ(timeOf(view), Time(23, 59));
    turn(MINUTES, 100);
    EXPECT_EQ(timeOf(view), Time(23, 0));
    turn(HOURS, 100);
    EXPECT_EQ(timeOf(view), Time(0, 0));
    turn(HOURS, -200);
    EXPECT_EQ(timeOf(view), Time(22, 0));
}

TEST_F(PickersTest, FlickGoesOnByFiveRows) {
    EditDateView* view = showTime(EditDateView::Moment::START, 10, 30);
    press(MINUTES);
    dragBy({0, -20}, 5);
    lift();
    host().refresh(40);
    EXPECT_EQ(timeOf(view), Time(10, 24));
}

TEST_F(PickersTest, MouseWheelTurnsByARowForEachNotch) {
    EditDateView* view = showTime(EditDateView::Moment::END, 22, 58);
    const auto scroll = [](const Vec2& wheel, float notches) {
        EventScroll event(EventScroll::Kind::WHEEL, wheel, {0, notches});
        Director::getInstance()->getEventDispatcher()->dispatchEvent(&event);
    };
    ui::followWheel();
    scroll(MINUTES, 3);
    scroll(HOURS, -1);
    EXPECT_EQ(timeOf(view), Time(21, 1));
    scroll(HOURS, 3);
    scroll(MINUTES, 1);
    EXPECT_EQ(timeOf(view), Time(24, 0)); // midnight has no minutes
}

TEST_F(PickersTest, MidnightEndsTheDayOnTheHour) {
    EditDateView* view = showTime(EditDateView::Moment::END, 24, 15);
    EXPECT_EQ(timeOf(view), Time(24, 0));
    turn(MINUTES, 100);
    EXPECT_EQ(timeOf(view), Time(24, 0));
    turn(HOURS, -100);
    turn(MINUTES, 100);
    EXPECT_EQ(timeOf(view), Time(23, 1));
    turn(HOURS, 100);
    EXPECT_EQ(timeOf(view), Time(24, 0));
    turn(HOURS, 100);
    EXPECT_EQ(timeOf(view), Time(1, 0));
}

TEST_F(PickersTest, TapBesideTheBoxConfirms) {
    EditDateView* view = showTime(EditDateView::Moment::START, 7, 5);
    std::vector<Time> confirmed;
    view->setSelectCallback(
        [&confirmed](Ref* sender) { confirmed.push_back(timeOf(static_cast<EditDateView*>(sender))); });
    tap(MINUTES);
    tap({100, 400}); // in the box
    EXPECT_TRUE(confirmed.empty());
    tap({320, 200});
    EXPECT_EQ(confirmed, (std::vector{Time(7, 5)}));
    EXPECT_EQ(scene->getChildrenCount(), 1); // the camera
}

TEST_F(PickersTest, IntervalIsTheOneTapped) {
    SelectTimeView* view = SelectTimeView::create();
    EXPECT_EQ(view->getSelectedTag(), -1);
    std::vector<int> picked;
    view->setSelectCallback(
        [&picked](Ref* sender) { picked.push_back(static_cast<SelectTimeView*>(sender)->getSelectedTag()); });
    view->setPosition(Vec2(0, 400));
    scene->addChild(view);
    host().refresh(2);
    const Size size = view->getContentSize();
    tap({size.width / 2, 480});
    tap({size.width - 70, 480});
    tap({size.width - 70, 480});
    EXPECT_EQ(picked, (std::vector{30, 10, 10}));

    const RefPtr<SelectTimeView> kept = view;
    tap({size.width / 2, 400 + size.height + 3});
    EXPECT_TRUE(view->getParent());
    tap({size.width / 2, 400 + size.height + 6});
    EXPECT_FALSE(view->getParent());
}

TEST_F(PickersTest, PictureIsCutToACircle) {
    ui::ImageView* picture = ui::ImageView::create("res/pub_bu_white.png");
    picture->setPosition(Vec2(20, 20));
    EXPECT_FALSE(saveCircularImage(picture, "round.png", 15.9f));
    ASSERT_TRUE(saveCircularImage(picture, "round.png", 20));
    host().refresh(2);

    const auto image = makeRef<Image>();
    ASSERT_TRUE(image->initWithImageFile(FileUtils::getInstance()->getWritablePath() + "round.png"));
    ASSERT_EQ(image->getWidth(), 40);
    const auto alphaAt = [&image](int x, int y) { return image->getData()[(y * 40 + x) * 4 + 3]; };
    EXPECT_EQ(alphaAt(20, 20), 255);
    EXPECT_EQ(alphaAt(1, 1), 0);
    EXPECT_EQ(alphaAt(38, 38), 0);
}
