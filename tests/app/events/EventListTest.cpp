#include "app/events/EventListScene.h"

#include "app/net/LinuxNetMgr.h"
#include "app/shell/ClientScreens.h"
#include "app/ui/Pages.h"
#include "tests/support/HomeTest.h"

#include <algorithm>
#include <chrono>
#include <ctime>

using namespace engine;

namespace {

/// Somebody reads what the cameras have noticed.
class EventListTest : public HomeTest {
protected:
    EventListTest() {
        host().clock().set(std::chrono::time_point_cast<std::chrono::microseconds>(std::chrono::system_clock::now()));
    }

    /// Of the rows, from the top.
    static std::vector<std::time_t> times() {
        std::vector<std::time_t> found;
        for (const std::string& text : texts()) {
            std::tm time{};
            const char* end = strptime(text.c_str(), "%m/%d/%y %H:%M:%S", &time);
            time.tm_isdst = -1;
            if (end && *end == 0)
                found.push_back(std::mktime(&time));
        }
        return found;
    }
};

} // namespace

TEST_F(EventListTest, ShowsTheNewestOfAllCamerasFirstAndMoreWhileScrolling) {
    signIn();
    openEvents();
    ASSERT_TRUE(turnUntil([] { return times().size() > 10; }));
    const std::size_t before = times().size();
    EXPECT_LT(before, 60U);
    EXPECT_TRUE(turnUntil([&] {
        press({300, 200});
        dragBy({0, 100}, 7);
        lift();
        return times().size() > before + 60; // so the service was asked for more
    }));
    EXPECT_TRUE(isShown("Front Door"));
    EXPECT_TRUE(isShown("Driveway"));
    EXPECT_TRUE(std::ranges::is_sorted(times(), std::ranges::greater()));
}

TEST_F(EventListTest, AsksForAllCamerasAtOnceAndAgainAfterALostConnection) {
    service.follow(answerTo(FrameCommand::EVENT_GET_LIST, R"("silent":true)"));
    signIn();
    const std::size_t cameras = account->getCameraList().size();
    openEvents();
    const auto expectRequests = [&](std::size_t count) {
        host().refresh(12);
        EXPECT_TRUE(service.waitForFrame(FrameCommand::EVENT_GET_LIST, count, nullptr, std::chrono::seconds(2)));
    };
    expectRequests(cameras);

    service.follow(R"({"do":"drop","server":"application"})");
    ASSERT_TRUE(turnUntil([] { return !LinuxNetMgr::getInstance()->isLoggedIn(); }));
    ASSERT_TRUE(turnUntil([] { return LinuxNetMgr::getInstance()->isLoggedIn(); }));
    expectRequests(2 * cameras);
}

TEST_F(EventListTest, ShowsWhatCameWhileTheDeviceSlept) {
    signIn();
    const auto morning = host().clock().now();
    host().clock().set(morning - std::chrono::hours(8));
    openEvents();
    ASSERT_TRUE(turnUntil([] { return times().size() > 10; }));
    const std::time_t evening = times().front();

    service.follow(R"({"do":"drop","server":"application"})");
    host().clock().set(morning);
    ClientScreens().onAwake();
    host().refresh(2);
    EXPECT_EQ(times().front(), evening); // until the connection is back
    ASSERT_TRUE(turnUntil([&] { return times().front() > evening; }));
    EXPECT_TRUE(turnUntil([] { return times().size() > 10; }));
    EXPECT_TRUE(std::ranges::is_sorted(times(), std::ranges::greater()));
}

TEST_F(EventListTest, SaysThatThereAreNone) {
    service.follow(answerTo(FrameCommand::EVENT_GET_LIST, R"("change":{"eventList":[]})"));
    signIn();
    openEvents();
    EXPECT_TRUE(waitForText("No events yet"));
}
