#include "app/shell/platform/CrashRestart.h"

#include <array>
#include <csignal>
#include <cstddef>
#include <ctime>
#include <unistd.h>

namespace {

constexpr std::array FATAL_SIGNALS = {SIGABRT, SIGILL, SIGBUS, SIGSEGV, SIGFPE, SIGTRAP};
constexpr std::size_t STACK_SIZE = 65'536;

// All that the handler uses is ready before the crash.
alignas(std::max_align_t) std::array<std::byte, STACK_SIZE> g_stack;
std::string g_program;
std::string g_url = "brindlemar://camera/";
std::array<char*, 3> g_arguments{};
bool (*g_shouldRestart)() = nullptr;
std::time_t g_earliestRestart = 0; // of the monotonic clock

std::time_t monotonicSeconds() {
    timespec now{};
    ::clock_gettime(CLOCK_MONOTONIC, &now);
    return now.tv_sec;
}

void handleSignal(int signal) {
    if (g_shouldRestart() && monotonicSeconds() >= g_earliestRestart) {
        sigset_t none;
        sigemptyset(&none);
        ::pthread_sigmask(SIG_SETMASK, &none, nullptr); // the new program inherits the mask
        ::execve(g_program.c_str(), g_arguments.data(), environ);
    }
    std::signal(signal, SIG_DFL);
    std::raise(signal); // takes effect on return at the latest
}

} // namespace

void restartAfterCrash(const std::string& program, bool (*shouldRestart)(), std::chrono::seconds shortestRun) {
    g_program = program;
    g_arguments = {g_program.data(), g_url.data(), nullptr};
    g_shouldRestart = shouldRestart;
    g_earliestRestart = monotonicSeconds() + shortestRun.count();

    stack_t stack{};
    stack.ss_sp = g_stack.data();
    stack.ss_size = g_stack.size();
    ::sigaltstack(&stack, nullptr);
    struct sigaction action {};
    action.sa_handler = handleSignal;
    action.sa_flags = SA_ONSTACK;
    sigemptyset(&action.sa_mask);
    for (const int signal : FATAL_SIGNALS)
        ::sigaction(signal, &action, nullptr);
}
