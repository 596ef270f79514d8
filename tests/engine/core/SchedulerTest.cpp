#include "engine/core/Scheduler.h"

#include "tests/support/AllocationCounter.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <thread>

using namespace engine;
using testing::ElementsAre;

namespace {

class SchedulerTest : public testing::Test {
protected:
    std::function<void(float)> record(const std::string& name) {
        return [this, name](float) { m_calls.push_back(name); };
    }

    RefPtr<Scheduler> m_scheduler = makeRef<Scheduler>();
    std::vector<std::string> m_calls;
    int m_target = 0;
    int m_otherTarget = 0;
};

struct TimerCase {
    const char* name;
    float interval;
    unsigned int repeat;
    float delay;
    std::vector<float> frames;
    std::vector<float> calls; // the values that the callback is given
    bool remains;
};

class TimerTest : public testing::TestWithParam<TimerCase> {};

class Blinker : public Ref {
public:
    void blink(float dt) { m_total += dt; }
    float m_total = 0;
};

} // namespace

TEST_P(TimerTest, CallsBackForEachIntervalThatPassed) {
    const TimerCase& expected = GetParam();
    auto scheduler = makeRef<Scheduler>();
    std::vector<float> calls;
    int target = 0;
    scheduler->schedule([&calls](float dt) { calls.push_back(dt); }, &target, expected.interval, expected.repeat,
                        expected.delay, false, "timer");
    scheduler->update(100); // the first step only starts the timer

    for (const float frame : expected.frames)
        scheduler->update(frame);
    EXPECT_EQ(calls, expected.calls);
    EXPECT_EQ(scheduler->isScheduled("timer", &target), expected.remains);
}

INSTANTIATE_TEST_SUITE_P(
    , TimerTest,
    testing::Values(TimerCase{"LateFrame", 0.5f, REPEAT_FOREVER, 0, {2}, {0.5f, 0.5f, 0.5f, 0.5f}, true},
                    TimerCase{"EveryFrame", 0, REPEAT_FOREVER, 0, {0.25f, 0.5f}, {0.25f, 0.5f}, true},
                    TimerCase{"OnceAfterDelay", 0, 0, 1.5f, {1, 1, 1}, {1.5f}, false},
                    TimerCase{"RepeatCountsExtraCalls", 1, 2, 0, {1, 9}, {1, 1, 1}, false},
                    TimerCase{"EveryFrameAfterDelay", 0, REPEAT_FOREVER, 1, {1.25f}, {1, 0.25f}, true},
                    // 5 - 1e-8 is 5 as a float: the time never runs out.
                    TimerCase{"IntervalBelowRounding", 1e-8f, REPEAT_FOREVER, 0, {5}, {1e-8f}, true}),
    [](const auto& info) { return info.param.name; });

TEST_F(SchedulerTest, RunsUpdatesByPriorityThenTimersThenPostedFunctions) {
    int targets[5];
    m_scheduler->performOnMainThread([this] { m_calls.push_back("posted"); });
    m_scheduler->schedule(record("timer"), &m_target, 0, false, "timer");
    m_scheduler->schedulePerFrame(record("3"), &targets[0], 3, false);
    m_scheduler->schedulePerFrame(record("0"), &targets[1], 0, false);
    m_scheduler->schedulePerFrame(record("-5"), &targets[2], -5, false);
    m_scheduler->schedulePerFrame(record("-5, second"), &targets[3], -5, false);
    m_scheduler->schedulePerFrame(record("system"), &targets[4], Scheduler::PRIORITY_SYSTEM, false);
    m_scheduler->update(0);
    EXPECT_THAT(m_calls, ElementsAre("system", "-5", "-5, second", "0", "3", "posted"));

    m_calls.clear();
    m_scheduler->update(1);
    EXPECT_THAT(m_calls, ElementsAre("system", "-5", "-5, second", "0", "3", "timer"));
}

TEST_F(SchedulerTest, SchedulingAgainChangesOnlyTheInterval) {
    m_scheduler->schedule(record("first"), &m_target, 10, 1, 0, false, "key");
    m_scheduler->update(0);
    m_scheduler->update(3);
    m_scheduler->schedule(record("second"), &m_target, 4, REPEAT_FOREVER, 0, true, "key");
    m_scheduler->update(1);
    m_scheduler->update(8);
    EXPECT_THAT(m_calls, ElementsAre("first", "first"));
    EXPECT_FALSE(m_scheduler->isScheduled("key", &m_target));
}

TEST_F(SchedulerTest, MemberFunctionTimersStandApartFromKeyedOnes) {
    auto blinker = makeRef<Blinker>();
    const auto blink = static_cast<ScheduleSelector>(&Blinker::blink);
    m_scheduler->schedule(blink, blinker, 1, false);
    m_scheduler->schedule(record("keyed"), blinker.get(), 1, false, "key");
    m_scheduler->update(0);
    m_scheduler->unschedule("key", blinker.get());
    m_scheduler->update(2);
    EXPECT_EQ(blinker->m_total, 2);
    EXPECT_TRUE(m_calls.empty());

    m_scheduler->unschedule(blink, blinker);
    m_scheduler->update(2);
    EXPECT_EQ(blinker->m_total, 2);
}

TEST_F(SchedulerTest, TimerThatRemovesItselfFinishesItsStepAndSkipsNobody) {
    m_scheduler->schedule(
        [this](float) {
            m_calls.push_back("leaving");
            m_scheduler->unschedule("leaving", &m_target);
        },
        &m_target, 1, false, "leaving");
    m_scheduler->schedule(record("next"), &m_target, 2, false, "next");
    m_scheduler->update(0);
    m_scheduler->update(2);
    EXPECT_THAT(m_calls, ElementsAre("leaving", "leaving", "next"));

    m_calls.clear();
    m_scheduler->update(2);
    EXPECT_THAT(m_calls, ElementsAre("next"));
}

TEST_F(SchedulerTest, TimerMayScheduleItsOwnKeyAnew) {
    m_scheduler->schedule(
        [this](float) {
            m_calls.push_back("first");
            m_scheduler->unschedule("key", &m_target);
            m_scheduler->schedule(record("second"), &m_target, 1, 0, 0, false, "key");
        },
        &m_target, 1, 0, 0, false, "key");
    m_scheduler->update(0);
    m_scheduler->update(1); // also starts the second
    m_scheduler->update(1);
    EXPECT_THAT(m_calls, ElementsAre("first", "second"));
    EXPECT_FALSE(m_scheduler->isScheduled("key", &m_target));
}

// A late frame owes the timer more calls, but their target is gone after the first.
TEST_F(SchedulerTest, TargetMayDieInItsOwnTimer) {
    for (const bool unscheduledBefore : {false, true}) {
        auto* target = new int(0);
        m_scheduler->schedule(
            [=, this](float) {
                ++*target;
                m_calls.push_back("dying");
                if (unscheduledBefore)
                    m_scheduler->unschedule("dying", target);
                m_scheduler->unscheduleAllForTarget(target);
                delete target;
            },
            target, 1, false, "dying");
        m_scheduler->schedule(record("sibling"), target, 1, false, "sibling");
        m_scheduler->schedulePerFrame(record("update"), target, 0, true);
        m_scheduler->schedule(record("other"), &m_otherTarget, 5, false, "other");
        m_scheduler->update(0);
        m_scheduler->update(5);
        EXPECT_THAT(m_calls, ElementsAre("dying", "other"));
        m_scheduler->unscheduleAll();
        m_calls.clear();
    }
}

TEST_F(SchedulerTest, OwnersMayUnscheduleThemselvesWhileEverythingIsRemoved) {
    struct Owner {
        Scheduler* scheduler;
        ~Owner() { scheduler->unscheduleAllForTarget(this); }
    };
    // The first timer holds the owner of the next two records.
    auto owner = std::make_shared<Owner>(Owner{m_scheduler.get()});
    auto* const address = owner.get();
    m_scheduler->schedule([owner](float) {}, &m_target, 1, false, "holder");
    m_scheduler->schedule(record("held"), address, 1, false, "held");
    m_scheduler->schedulePerFrame(record("held"), address, 1, false);
    owner.reset();

    m_scheduler->unscheduleAll();
    m_scheduler->update(1);
    m_scheduler->update(1);
    EXPECT_TRUE(m_calls.empty());
}

TEST_F(SchedulerTest, UpdateRemovedDuringThePassIsNotCalledAgain) {
    m_scheduler->schedulePerFrame(
        [this](float) {
            m_calls.push_back("first");
            m_scheduler->unscheduleUpdate(&m_target);
            m_scheduler->unscheduleUpdate(&m_otherTarget);
            // Registering again takes the removal back, but can't move the entry now.
            m_scheduler->schedulePerFrame(record("ignored"), &m_target, 7, false);
        },
        &m_target, 0, false);
    m_scheduler->schedulePerFrame(record("second"), &m_otherTarget, 1, false);
    m_scheduler->update(1);
    m_scheduler->update(1);
    EXPECT_THAT(m_calls, ElementsAre("first", "first"));
}

TEST_F(SchedulerTest, NoTimePassesForAPausedTarget) {
    m_scheduler->schedule(record("timer"), &m_target, 2, false, "timer");
    m_scheduler->schedulePerFrame(record("update"), &m_target, 0, false);
    m_scheduler->update(0);
    m_scheduler->update(1);
    m_scheduler->pauseTarget(&m_target);
    m_scheduler->update(10);
    m_scheduler->resumeTarget(&m_target);
    m_calls.clear();
    m_scheduler->update(1);
    EXPECT_THAT(m_calls, ElementsAre("update", "timer"));
}

TEST_F(SchedulerTest, RemovesUpdatesFromAPriorityUp) {
    int targets[4];
    const int priorities[] = {-10, -5, 0, 5};
    for (int i = 0; i < 4; ++i)
        m_scheduler->schedulePerFrame(record(std::to_string(priorities[i])), &targets[i], priorities[i], false);
    m_scheduler->unscheduleAllWithMinPriority(-5);
    m_scheduler->update(1);
    EXPECT_THAT(m_calls, ElementsAre("-10"));
}

TEST_F(SchedulerTest, RunsFunctionsOfOtherThreadsInTheirOrder) {
    constexpr int THREADS = 4;
    constexpr int FUNCTIONS = 500;
    std::vector<int> seen[THREADS];
    std::vector<std::thread> threads;
    for (int thread = 0; thread < THREADS; ++thread) {
        threads.emplace_back([&, thread] {
            for (int i = 0; i < FUNCTIONS; ++i)
                m_scheduler->performOnMainThread([&seen, thread, i] { seen[thread].push_back(i); });
        });
    }
    for (int frame = 0; frame < 100; ++frame)
        m_scheduler->update(0);
    for (std::thread& thread : threads)
        thread.join();
    m_scheduler->update(0);

    std::vector<int> all(FUNCTIONS);
    std::iota(all.begin(), all.end(), 0);
    for (const auto& functions : seen)
        EXPECT_EQ(functions, all);
}

TEST_F(SchedulerTest, FunctionPostedByAFunctionWaitsForTheNextFrame) {
    m_scheduler->performOnMainThread([this] {
        m_calls.push_back("outer");
        m_scheduler->performOnMainThread([this] { m_calls.push_back("inner"); });
    });
    m_scheduler->update(0);
    EXPECT_THAT(m_calls, ElementsAre("outer"));
    m_scheduler->update(0);
    EXPECT_THAT(m_calls, ElementsAre("outer", "inner"));
}

TEST_F(SchedulerTest, TenThousandTimersRunWithoutAllocation) {
    if (!AllocationCounter::isAvailable())
        GTEST_SKIP() << "needs a sanitizer build";
    std::vector<int> targets(10000);
    for (int& target : targets)
        m_scheduler->schedule([&target](float) { ++target; }, &target, 0, false, "timer");
    m_scheduler->update(0);

    const AllocationCounter allocations;
    m_scheduler->update(1);
    EXPECT_EQ(allocations.count(), 0u);
    EXPECT_EQ(std::accumulate(targets.begin(), targets.end(), 0), 10000);
}
