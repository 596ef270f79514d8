#include "engine/core/Log.h"

#include "engine/core/Console.h"
#include "engine/platform/headless/ManualClock.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <sstream>
#include <thread>

using namespace engine;
using namespace std::chrono_literals;
using testing::ElementsAre;

namespace {

template <typename Action>
std::string outputOf(Action action) {
    testing::internal::CaptureStdout();
    action();
    return testing::internal::GetCapturedStdout();
}

class LogTest : public testing::Test {
protected:
    LogTest() {
        setenv("TZ", "Asia/Tokyo", 1);
        tzset();
    }

    // 7 March 2016, 9:05:03 in Tokyo
    ManualClock m_clock{Clock::TimePoint(1457309103s)};
};

} // namespace

TEST_F(LogTest, StampsEachLineWithLocalTime) {
    EXPECT_EQ(outputOf([] { log("%s is %d", "ready", 1); }), "2016-03-07 09:05:03.0 ready is 1\n");
    m_clock.advance(4021us); // the microseconds are a plain number, without leading zeros
    EXPECT_EQ(outputOf([] { log("ready"); }), "2016-03-07 09:05:03.4021 ready\n");
}

TEST_F(LogTest, CutsLongMessages) {
    const std::string line = outputOf([] { log("%s", std::string(20000, 'x').c_str()); });
    EXPECT_EQ(line, "2016-03-07 09:05:03.0 " + std::string(16380, 'x') + "\n");
}

TEST_F(LogTest, LinesOfSeveralThreadsComeOutWhole) {
    constexpr int THREADS = 8;
    constexpr int LINES = 200;
    const std::string output = outputOf([] {
        std::vector<std::thread> threads;
        for (int thread = 0; thread < THREADS; ++thread)
            threads.emplace_back([thread] {
                const std::string body(300, static_cast<char>('a' + thread));
                for (int i = 0; i < LINES; ++i)
                    log("%d %s", i, body.c_str());
            });
        for (std::thread& thread : threads)
            thread.join();
    });

    int next[THREADS] = {};
    std::istringstream lines(output);
    for (std::string line; std::getline(lines, line);) {
        const int thread = line.back() - 'a';
        ASSERT_TRUE(thread >= 0 && thread < THREADS) << line;
        const std::string expected =
            "2016-03-07 09:05:03.0 " + std::to_string(next[thread]++) + " " + std::string(300, line.back());
        ASSERT_EQ(line, expected);
    }
    EXPECT_THAT(next, testing::Each(LINES));
}

TEST_F(LogTest, ConsoleKeepsMessagesOnlyWhileItIsTold) {
    outputOf([] {
        Console console;
        log("before");
        console.setSendDebugStrings(true);
        log("during");
        console.setSendDebugStrings(false);
        log("after");
        EXPECT_THAT(console.takeDebugStrings(), ElementsAre("during\n"));
    });
}

// Threads go on logging while the engine ends.
TEST_F(LogTest, ConsoleMayEndWhileThreadsLog) {
    outputOf([] {
        std::atomic<bool> done = false;
        std::thread logger([&done] {
            while (!done)
                log("still here");
        });
        for (int i = 0; i < 50; ++i) {
            Console console;
            console.setSendDebugStrings(true);
            log("new console");
            EXPECT_FALSE(console.takeDebugStrings().empty());
        }
        done = true;
        logger.join();
    });
}
