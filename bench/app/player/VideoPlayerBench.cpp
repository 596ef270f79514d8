#include "app/player/VideoPlayer.h"

#include "app/media/player/Player.h"
#include "bench/support/HeadlessScreen.h"
#include "tests/support/CameraStream.h"
#include "tests/support/StreamPage.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <thread>
#include <vector>

// What the main thread does for each picture of a 1080p stream, beside the bare upload of the same pixels.

namespace {

constexpr int WIDTH = 1920;
constexpr int HEIGHT = 1080;

template <typename Work>
double secondsFor(Work work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    glFinish();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

HeadlessScreen& screen() {
    static auto* screen = new HeadlessScreen;
    return *screen;
}

void bareUpload(benchmark::State& state) {
    screen();
    const std::vector<std::uint8_t> pixels(4 * WIDTH * HEIGHT, 128);
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, WIDTH, HEIGHT, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    for ([[maybe_unused]] auto pass : state) {
        state.SetIterationTime(secondsFor(
            [&] { glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, WIDTH, HEIGHT, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data()); }));
    }
    glDeleteTextures(1, &texture);
}

void picture(benchmark::State& state) {
    screen();
    const CameraStream stream({.width = WIDTH, .height = HEIGHT, .pictures = 100, .sampleRate = 0});
    StreamPage page;
    page.header = std::make_shared<const StreamHeader>(stream.header);
    for (const StreamFrame& frame : stream.frames)
        page.push(frame);

    bool isShown = false;
    const engine::RefPtr<VideoPlayer> player =
        VideoPlayer::create({1138, 640}, [&isShown](double /*time*/) { isShown = true; });
    player->start();
    startPlayer(PAGE_STREAM, page);
    const auto showNext = [&] {
        double seconds = 0;
        for (isShown = false; !isShown; std::this_thread::sleep_for(std::chrono::milliseconds(1)))
            seconds = secondsFor([&player] { player->update(0); });
        return seconds;
    };
    showNext(); // which makes the texture
    for ([[maybe_unused]] auto pass : state)
        state.SetIterationTime(showNext());
    playerDetachView();
    player->stop();
    playerExit();
}

BENCHMARK(bareUpload)->UseManualTime()->Iterations(50)->Unit(benchmark::kMillisecond);
BENCHMARK(picture)->UseManualTime()->Iterations(50)->Unit(benchmark::kMillisecond);

} // namespace
