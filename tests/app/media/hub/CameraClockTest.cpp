#include "app/media/hub/CameraClock.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

constexpr std::int64_t HOUR = 3'600'000; // milliseconds, as are all times here
constexpr std::int64_t NOTHING = -1;

/// An hour of a camera with five pictures a second, most of which refer to a later one, and with sound.
struct Camera {
    const char* name;
    /// What it says of a moment.
    std::function<std::int64_t(std::int64_t time, bool isSound)> tell;
    /// When that reaches the hub.
    std::function<std::int64_t(std::int64_t time)> deliver = [](std::int64_t time) { return time + 70; };
};

struct Unit {
    bool isSound;
    std::int64_t made;
    std::int64_t sent;
};

std::vector<Unit> film() {
    constexpr std::int64_t PICTURE = 200;
    constexpr std::int64_t SOUND = 128;
    constexpr int ORDER[] = {3, 1, 2}; // in which three pictures are sent
    std::vector<Unit> units;
    for (std::int64_t i = 0; i * PICTURE < HOUR; ++i)
        units.push_back({false, (i / 3 * 3 + ORDER[i % 3]) * PICTURE, (i + 3) * PICTURE});
    for (std::int64_t time = 600; time < HOUR; time += SOUND)
        units.push_back({true, time, time});
    std::ranges::stable_sort(units, {}, &Unit::sent);
    return units;
}

/// As the times of a camera without a clock look, which reports each five seconds, the sound a little later.
std::int64_t beginAnew(std::int64_t time, bool isSound) {
    const std::int64_t firstReport = isSound ? 3'500 : 2'000;
    return time < firstReport ? time : 2'000 + (time - firstReport) % 5'000;
}

TEST(CameraClock, AGoodOneIsBelievedToTheMillisecond) {
    const auto isRight = [](std::int64_t time, bool /*isSound*/) { return time; };
    const Camera cameras[] = {
        {"usual", isRight},
        {"stalls", isRight,
         [](std::int64_t time) { return time % 60'000 < 6'000 ? time / 60'000 * 60'000 + 6'000 : time; }},
        {"sends what it had kept", isRight, [](std::int64_t time) { return std::max<std::int64_t>(time, 8'000); }},
        {"kept only one picture", [](std::int64_t time, bool) { return time < 700 ? time : time + 8'000; }},
        {"is slow", [](std::int64_t time, bool) { return time * 995 / 1000; }},
        {"sound in step from the first report on",
         [](std::int64_t time, bool isSound) { return isSound && time < 5'000 ? time + 2'000 : time; }},
        {"inaccurate reports", [](std::int64_t time, bool) { return time + time / 5'000 % 2 * 300; }},
    };
    for (const Camera& camera : cameras) {
        CameraClock clock;
        for (const Unit& unit : film()) {
            const std::int64_t told = camera.tell(unit.made, unit.isSound);
            ASSERT_EQ(clock.follow(unit.isSound, static_cast<std::uint32_t>(told), camera.deliver(unit.sent)), told)
                << camera.name << " at " << unit.made;
        }
    }
}

TEST(CameraClock, AWrongOneGivesWayToTheArrival) {
    const Camera cameras[] = {
        {"time 0 in its reports", beginAnew},
        {"time 0, and stalls", beginAnew,
         [](std::int64_t time) { return time % 60'000 < 6'000 ? time / 60'000 * 60'000 + 6'000 : time; }},
        {"time 0, and the sound ends",
         [](std::int64_t time, bool isSound) { return isSound && time > 9'000 ? NOTHING : beginAnew(time, isSound); }},
        {"set forward",
         [](std::int64_t time, bool isSound) { return time < (isSound ? 50'000 : 47'000) ? time : time + 3 * HOUR; }},
        {"set back",
         [](std::int64_t time, bool isSound) {
             return time < (isSound ? 50'000 : 47'000) ? time : std::max<std::int64_t>(time - HOUR, 0);
         }},
    };
    for (const Camera& camera : cameras) {
        CameraClock clock;
        std::int64_t latest = 0;
        for (const Unit& unit : film()) {
            const std::int64_t told = camera.tell(unit.made, unit.isSound);
            if (told == NOTHING)
                continue;
            const std::int64_t time =
                clock.follow(unit.isSound, static_cast<std::uint32_t>(told), camera.deliver(unit.sent));
            // An hour lasts an hour, and neither stream leaves the other behind.
            const std::int64_t late = camera.deliver(unit.sent) - unit.sent;
            ASSERT_NEAR(time, unit.sent, 700 + late) << camera.name << " at " << unit.made;
            ASSERT_GE(time, latest - 700) << camera.name << " at " << unit.made;
            latest = std::max(latest, time);
        }
    }
}

} // namespace
