#include "app/player/timeline/CalenderView.h"

#include "app/foundation/SGTime.h"
#include "tests/support/ScreenTest.h"

using namespace engine;

namespace {

/// Someone picks a day.
class CalenderTest : public ScreenTest {
protected:
    CalenderTest() {
        host().clock().set(Clock::TimePoint(std::chrono::seconds(1'782'000'123))); // 21 June 2026
        view = CalenderView::create(SIZE);
        view->setPosition(Vec2(20, 300));
        view->setConfirmCallback([this](Ref*) { ++confirmations; });
        screen()->addChild(view);
        host().refresh(2);
    }

    void show(int year, int month, int day, int hour = 14) {
        const auto time = SGTime::create();
        time->m_year = static_cast<std::uint16_t>(year);
        time->m_month = static_cast<std::uint16_t>(month);
        time->m_day = static_cast<std::uint16_t>(day);
        time->m_hour = static_cast<std::uint16_t>(hour);
        time->m_minute = 37;
        view->setTime(*time);
        EXPECT_EQ(time->m_minute, 37);
        host().refresh(2);
    }
    std::string chosen() const { return view->getTime().formatDate() + " " + view->getTime().formatHourMinute(); }

    /// The days stand in six rows under the title and the weekdays.
    void tapDay(int row, int column) {
        tap(Vec2(20, 370) + Vec2((static_cast<float>(column) + 0.5f) * SIZE.width / 7,
                                 (5.5f - static_cast<float>(row)) * (SIZE.height - 70) / 8.5f));
        host().refresh();
    }
    void tapArrow(float x) {
        tap({20 + x, 300 + SIZE.height - 10});
        host().refresh();
    }
    void goBack() { tapArrow(30); }
    void goOn() { tapArrow(SIZE.width - 30); }

    static constexpr Size SIZE{569, 448};
    RefPtr<CalenderView> view;
    int confirmations = 0;
};

} // namespace

TEST_F(CalenderTest, PicksADayAtAWholeHour) {
    show(2024, 2, 10); // a leap year's, which begins on a Thursday
    EXPECT_TRUE(isShown("February / 2024"));
    EXPECT_TRUE(isShown("29"));
    EXPECT_EQ(chosen(), "2024-02-10 14:00");
    tapDay(0, 4);
    EXPECT_EQ(chosen(), "2024-02-01 14:00");
    tapDay(0, 3); // the last of January
    tapDay(4, 5); // the first of March
    EXPECT_EQ(chosen(), "2024-02-01 14:00");
    tapText("DONE");
    EXPECT_EQ(confirmations, 1);
}

TEST_F(CalenderTest, ShorterMonthCutsTheDay) {
    show(2023, 3, 31);
    goBack();
    EXPECT_EQ(chosen(), "2023-02-28 14:00");
    goBack();
    goBack();
    EXPECT_EQ(chosen(), "2022-12-28 14:00");
}

TEST_F(CalenderTest, EndsToday) {
    show(2026, 6, 21);
    goOn();
    tapDay(3, 1); // Monday, tomorrow
    EXPECT_EQ(chosen(), "2026-06-21 14:00");
    tapDay(2, 6);
    EXPECT_EQ(chosen(), "2026-06-20 14:00");

    show(2026, 5, 31);
    goOn();
    goOn();
    EXPECT_EQ(chosen(), "2026-06-21 14:00");
}

TEST_F(CalenderTest, TouchBesideItClosesIt) {
    tap({17, 400});
    EXPECT_TRUE(view->getParent());
    tap({10, 400});
    EXPECT_FALSE(view->getParent());
    EXPECT_EQ(confirmations, 0);
}
