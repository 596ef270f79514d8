#include "app/home/Main.h"

#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "bench/support/HeadlessScreen.h"
#include "engine/renderer/TextureCache.h"
#include "tests/support/LaunchValues.h"
#include "tests/support/TemporaryHome.h"
#include "tests/support/WritePng.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <string>
#include <thread>
#include <vector>

// A home of 100 cameras with a picture each. "CPU" is the main thread's share, "Time" what passes until all is shown.
// Run with GALLIUM_NOOP=1 in the environment to leave the software rasteriser out.

using namespace engine;

namespace {

constexpr int CAMERAS = 100;
constexpr int PICTURE_SIZE = 480; // pixels, as the player keeps them of a small stream

class Home : private TemporaryHome, public HeadlessScreen {
public:
    Home() {
        setLaunchValues();
        WritablePath = path();
        AccountIdText = "7";

        std::vector<std::uint8_t> pixels(std::size_t{PICTURE_SIZE} * PICTURE_SIZE * 4);
        for (std::size_t i = 0; i < pixels.size(); ++i)
            pixels[i] = static_cast<std::uint8_t>(i * i / 9973);
        MYJson::Value cameras;
        for (int id = 1; id <= CAMERAS; ++id) {
            MYJson::Value camera;
            camera["id"] = id;
            camera["name"] = "Camera " + std::to_string(id) + " over the garden gate";
            cameras.append(camera);
            pictures.push_back(path() + "7_pub_" + std::to_string(id) + "0.png");
            writePng(pictures.back(), PNG_FORMAT_RGBA, PICTURE_SIZE, PICTURE_SIZE, pixels);
        }
        AccountData::getInstance()->parseCameras(cameras);
    }

    void open() {
        page = Main::create(VisibleSize);
        scene().addChild(page);
        for (int frame = 0; frame < 5; ++frame)
            refresh();
    }
    void close() {
        page->removeFromParent();
        page = nullptr;
        refresh();
        Director::getInstance()->getTextureCache()->removeUnusedTextures();
    }

    bool hasAllPictures() const {
        const TextureCache* cache = Director::getInstance()->getTextureCache();
        return std::all_of(pictures.begin(), pictures.end(),
                           [cache](const std::string& picture) { return cache->getTextureForKey(picture); });
    }
    void waitForPictures() {
        while (!hasAllPictures()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            refresh();
        }
    }

    std::vector<std::string> pictures;
    RefPtr<Main> page;
};

Home& home() {
    static auto* const home = new Home; // the engine ends with the process
    return *home;
}

/// A frame that follows changes of the devices, however many.
void rebuild(benchmark::State& state) {
    home().open();
    home().waitForPictures();
    for (auto _ : state) {
        AccountData::getInstance()->setDeviceListChanged(true);
        home().page->refresh();
        home().refresh();
    }
    home().close();
}

/// The same page when nothing has changed.
void frameAtRest(benchmark::State& state) {
    home().open();
    home().waitForPictures();
    for (auto _ : state)
        home().refresh();
    home().close();
}

void openWithPictures(benchmark::State& state) {
    for (auto _ : state) {
        home().open();
        home().waitForPictures();
        state.PauseTiming();
        home().close();
        state.ResumeTiming();
    }
}

/// The yardstick: what the main thread is spared.
void decodePictures(benchmark::State& state) {
    TextureCache* cache = Director::getInstance()->getTextureCache();
    for (auto _ : state) {
        for (const std::string& picture : home().pictures)
            cache->addImage(picture);
        state.PauseTiming();
        cache->removeUnusedTextures();
        state.ResumeTiming();
    }
}

} // namespace

BENCHMARK(rebuild)->Unit(benchmark::kMillisecond);
BENCHMARK(frameAtRest)->Unit(benchmark::kMillisecond);
BENCHMARK(openWithPictures)->Unit(benchmark::kMillisecond);
BENCHMARK(decodePictures)->Unit(benchmark::kMillisecond);
