#include "engine/platform/FileUtils.h"

#include <benchmark/benchmark.h>
#include <filesystem>

using namespace engine;

namespace {

/// 10,000 keys of mixed types, as a large settings or sprite-sheet file has them.
ValueMap manyKeys() {
    ValueMap map;
    for (int index = 0; index < 10000; ++index) {
        const Value values[] = {Value(index), Value(index / 7.0), Value(index % 2 == 0),
                                Value("text of entry " + std::to_string(index))};
        map.emplace("key" + std::to_string(index), values[index % 4]);
    }
    return map;
}

const std::string PATH = std::filesystem::temp_directory_path() / "brindlemar-bench.plist";

void writePropertyList(benchmark::State& state) {
    const ValueMap map = manyKeys();
    for (auto _ : state)
        FileUtils::getInstance()->writeValueMapFile(map, PATH);
    std::filesystem::remove(PATH);
}
BENCHMARK(writePropertyList)->Unit(benchmark::kMillisecond);

void readPropertyList(benchmark::State& state) {
    FileUtils::getInstance()->writeValueMapFile(manyKeys(), PATH);
    for (auto _ : state)
        benchmark::DoNotOptimize(FileUtils::getInstance()->readValueMapFile(PATH));
    std::filesystem::remove(PATH);
}
BENCHMARK(readPropertyList)->Unit(benchmark::kMillisecond);

} // namespace
