#include "app/events/SchedulesList.h"

#include "app/home/CameraSettingView.h"
#include "app/ui/Pages.h"
#include "tests/support/HomeTest.h"

using namespace engine;

namespace {

class SchedulesListTest : public HomeTest {};

TEST_F(SchedulesListTest, FollowsTheSchedulesOfItsCamera) {
    setLists(R"([{"id":5,"name":"Porch","type":1}])", "[]");
    openHome();
    GlobalMethod::loadMainPart(SchedulesList::create(VisibleSize, 5), PageId::SCHEDULES);
    host().refresh();
    EXPECT_TRUE(isShown("No Item"));
    push("schedule add", R"({"id":1,"camera_id":5,"name":"Nights","from":"2200","to":"2359","schedule_mask":65})");
    push("schedule add", R"({"id":2,"camera_id":6,"name":"Days","from":"0800","to":"1700","schedule_mask":1})");
    host().refresh();
    EXPECT_TRUE(isShown("Nights"));
    EXPECT_TRUE(isShown("22:00 - 23:59"));
    EXPECT_TRUE(isShown("Mon Sun "));
    EXPECT_FALSE(isShown("Days"));
}

TEST_F(SchedulesListTest, LeadsBackToTheSettingsThatOpenedIt) {
    openHome();
    const RefPtr<CameraSettingView> settings = CameraSettingView::createForPhone(VisibleSize, {});
    GlobalMethod::loadMainPart(settings, PageId::CAMERA_SETTINGS);
    openSchedules(*settings, 5);
    host().refresh();
    EXPECT_FALSE(settings->isRunning());
    tap({54, 1058});
    host().refresh(2);
    EXPECT_TRUE(settings->isRunning());
    EXPECT_EQ(GlobalMethod::getMainPage(), PageId::CAMERA_SETTINGS);
}

} // namespace
