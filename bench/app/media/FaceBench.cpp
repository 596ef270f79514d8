#include "app/media/capture/detection/FaceCascade.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <fstream>
#include <iterator>

// One look for faces, as the camera takes it while something moves, in a picture that has none: the longest there is.

namespace {

/// Light and shade of all sizes, so that no tree has it easy.
std::vector<std::uint8_t> drawScene(int width, int height) {
    std::vector<std::uint8_t> pixels;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            double sum = 0;
            for (const double scale : {9.0, 23.0, 61.0, 170.0})
                sum += std::sin(x / scale + std::cos(y / scale * 1.3)) * std::cos(y / scale);
            pixels.push_back(static_cast<std::uint8_t>(128 + 30 * sum));
        }
    return pixels;
}

void searchFaces(benchmark::State& state) {
    std::ifstream file(TRAINED_FACES, std::ios::binary);
    const std::string data{std::istreambuf_iterator<char>(file), {}};
    const FaceCascade faces(data);
    const int width = static_cast<int>(state.range(0));
    const int height = static_cast<int>(state.range(1));
    const std::vector<std::uint8_t> pixels = drawScene(width, height);
    std::size_t found = 0;
    for ([[maybe_unused]] auto pass : state)
        found = faces.findObjects({pixels.data(), height, width, width}, 128, 1'000).size();
    state.counters["found"] = static_cast<double>(found);
}

BENCHMARK(searchFaces)->Args({640, 480})->Args({1280, 720})->Unit(benchmark::kMillisecond);

} // namespace
