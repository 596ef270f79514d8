#pragma once

#include <chrono>
#include <string>

/// Makes a crash start the program again with the address "brindlemar://camera/", if `shouldRestart` says so and the
/// program has run for a while: one that crashes right away would do so for ever. Any other crash ends the process as
/// it would have without this.
///
/// `shouldRestart` is called inside the signal handler, on whatever thread has crashed: it may read a lock-free atomic,
/// but neither allocate nor wait. Call this once, on the main thread, whose stack may then overflow too.
void restartAfterCrash(const std::string& program, bool (*shouldRestart)(),
                       std::chrono::seconds shortestRun = std::chrono::minutes(1));
