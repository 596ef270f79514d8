#include "bench/support/CountAllocations.h"
#include "engine/core/Scheduler.h"

#include <benchmark/benchmark.h>

#include <vector>

using namespace engine;

// One frame of many targets with a timer each, all of them due.
static void runTimers(benchmark::State& state) {
    auto scheduler = makeRef<Scheduler>();
    std::vector<int> targets(state.range(0));
    for (int& target : targets)
        scheduler->schedule([&target](float) { ++target; }, &target, 0, false, "timer");
    scheduler->update(0);

    const std::size_t before = countAllocations();
    for (auto _ : state)
        scheduler->update(1 / 60.0f);
    state.counters["allocations"] = static_cast<double>(countAllocations() - before);
}
BENCHMARK(runTimers)->Arg(10000)->Unit(benchmark::kMicrosecond);
