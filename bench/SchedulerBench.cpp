#include "engine/core/Scheduler.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <cstdlib>
#include <new>
#include <vector>

namespace {
std::atomic<std::size_t> s_allocations = 0;
}

// Kept out of line: inlined halves look like mismatched pairs to the compiler.
[[gnu::noinline]] void* operator new(std::size_t size) {
    ++s_allocations;
    if (void* memory = std::malloc(size)) {
        return memory;
    }
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept {
    std::free(memory);
}
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept {
    std::free(memory);
}

using namespace engine;

// One frame of many targets with a timer each, all of them due.
static void runTimers(benchmark::State& state) {
    auto scheduler = makeRef<Scheduler>();
    std::vector<int> targets(state.range(0));
    for (int& target : targets) {
        scheduler->schedule([&target](float) { ++target; }, &target, 0, false, "timer");
    }
    scheduler->update(0);

    const std::size_t before = s_allocations;
    for (auto _ : state) {
        scheduler->update(1 / 60.0f);
    }
    state.counters["allocations"] = static_cast<double>(s_allocations - before);
}
BENCHMARK(runTimers)->Arg(10000)->Unit(benchmark::kMicrosecond);
