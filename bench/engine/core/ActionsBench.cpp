#include "bench/support/CountAllocations.h"
#include "engine/core/Node.h"
#include "engine/core/Vector.h"
#include "engine/core/actions/ActionManager.h"
#include "engine/core/actions/MoveBy.h"
#include "engine/core/actions/RepeatForever.h"
#include "engine/core/actions/RotateBy.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

/// One frame of running actions, each on a node of its own.
void runActions(benchmark::State& state) {
    const auto manager = makeRef<ActionManager>();
    Vector<Node*> nodes;
    for (int i = 0; i < state.range(0); ++i) {
        Node* node = Node::create();
        nodes.pushBack(node);
        ActionInterval* action =
            i % 2 ? static_cast<ActionInterval*>(RotateBy::create(1, 360)) : MoveBy::create(1, Vec2(100, 50));
        manager->addAction(RepeatForever::create(action), node, false);
    }
    manager->update(0);

    const std::size_t before = countAllocations();
    for (auto _ : state)
        manager->update(1 / 60.0f);
    const std::size_t allocations = countAllocations() - before;
    state.counters["allocations"] = static_cast<double>(allocations);
    state.SetItemsProcessed(state.iterations() * state.range(0));
    if (allocations != 0)
        state.SkipWithError("a frame of actions must not allocate");
}

} // namespace

BENCHMARK(runActions)->Arg(10000)->Unit(benchmark::kMicrosecond);
