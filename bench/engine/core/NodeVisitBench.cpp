#include "engine/core/Node.h"

#include <benchmark/benchmark.h>

#include <cstring>

using namespace engine;

namespace {

constexpr int NODES = 10000;

RefPtr<Node> makeTree() {
    auto root = makeRef<Node>();
    for (int i = 0; i < NODES / 100; ++i) {
        const auto branch = makeRef<Node>();
        root->addChild(branch);
        for (int j = 1; j < 100; ++j)
            branch->addChild(makeRef<Node>().get());
    }
    return root;
}

void visitStillNodes(benchmark::State& state) {
    const auto root = makeTree();
    for (auto _ : state)
        root->visit(nullptr, Mat4::IDENTITY, 0);
    state.SetItemsProcessed(state.iterations() * NODES);
}

void visitMovedNodes(benchmark::State& state) {
    const auto root = makeTree();
    float x = 0;
    for (auto _ : state) {
        x += 1;
        for (Node* branch : root->getChildren())
            for (Node* node : branch->getChildren())
                node->setPositionX(x);
        root->visit(nullptr, Mat4::IDENTITY, 0);
    }
    state.SetItemsProcessed(state.iterations() * NODES);
}

/// The yardstick: one 4 x 4 matrix copied for each node.
void copyMatrices(benchmark::State& state) {
    std::vector<Mat4> from(NODES);
    std::vector<Mat4> to(NODES);
    for (auto _ : state) {
        std::memcpy(to.data(), from.data(), NODES * sizeof(Mat4));
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * NODES);
}

BENCHMARK(copyMatrices)->Unit(benchmark::kMicrosecond);
BENCHMARK(visitStillNodes)->Unit(benchmark::kMicrosecond);
BENCHMARK(visitMovedNodes)->Unit(benchmark::kMicrosecond);

} // namespace
