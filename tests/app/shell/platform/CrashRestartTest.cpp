#include "app/shell/platform/CrashRestart.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>

using namespace std::chrono_literals;

namespace {

// The program that starts instead of this one says what it was given.
constexpr char ECHO[] = "/bin/echo";

bool always() {
    return true;
}

bool never() {
    return false;
}

/// Runs out of stack, as far as the compiler can't see it.
[[gnu::noinline]] int recurse(int depth) {
    volatile char frame[1024] = {};
    return depth < 0 ? 0 : recurse(depth + 1) + frame[0];
}

TEST(CrashRestartDeathTest, StartsTheProgramAgain) {
    for (const int signal : {SIGABRT, SIGILL, SIGBUS, SIGSEGV, SIGFPE, SIGTRAP}) {
        SCOPED_TRACE(signal);
        const auto crash = [signal] {
            ::dup2(STDERR_FILENO, STDOUT_FILENO);
            restartAfterCrash(ECHO, always, 0s);
            std::raise(signal);
        };
        EXPECT_EXIT(crash(), testing::ExitedWithCode(0), "^brindlemar://camera/\n$");
    }
}

TEST(CrashRestartDeathTest, StartsTheProgramAgainWhenTheStackIsUsedUp) {
    const auto crash = [] {
        ::dup2(STDERR_FILENO, STDOUT_FILENO);
        restartAfterCrash(ECHO, always, 0s);
        recurse(0);
    };
    EXPECT_EXIT(crash(), testing::ExitedWithCode(0), "^brindlemar://camera/\n$");
}

TEST(CrashRestartDeathTest, LeavesTheCrashAsItIsWhenNobodyWantsARestart) {
    const auto crash = [] {
        restartAfterCrash(ECHO, never, 0s);
        std::raise(SIGSEGV);
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGSEGV), "^$");
}

TEST(CrashRestartDeathTest, DoesNotRestartAProgramThatCrashesRightAway) {
    const auto crash = [] {
        restartAfterCrash(ECHO, always);
        std::abort();
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGABRT), "^$");
}

} // namespace
