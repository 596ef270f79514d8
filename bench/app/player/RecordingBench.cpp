#include "app/player/RecordingPlayback.h"

#include "app/media/player/Player.h"
#include "app/media/player/PlayerPage.h"
#include "app/net/AccountData.h"
#include "app/player/StreamIntake.h"
#include "tests/support/CameraStream.h"
#include "tests/support/RecordingStorage.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <thread>

// From the start of a recording to its first picture, when each answer of the storage takes 50 ms, beside the bare
// answers that it needs: the header and the first second.

namespace {

using Clock = std::chrono::steady_clock;

constexpr std::chrono::milliseconds LATENCY(50);
constexpr std::chrono::milliseconds TICK(16);

class Page : public RecordingPlayback::Page, public PlayerPage {
public:
    ~Page() { stopRecordedStream(); }

    void playRecordedStream(std::shared_ptr<const StreamHeader> newHeader) override {
        header = std::move(newHeader);
        startPlayer(PAGE_STREAM, *this);
    }
    void showRecordedPictures(std::shared_ptr<const StreamHeader>) override {}
    void stopRecordedStream() override {
        playerDetachView();
        mediaQuit();
        playerExit();
    }
    void setBusy(bool) override {}
    void onRecordingsEnded() override {}

    std::shared_ptr<const StreamHeader> getStreamHeader() override { return header; }
    std::optional<StreamFrame> popStreamFrame(const std::stop_token& stop) override { return intake.pop(stop); }
    bool isSoundOn() override { return false; }
    void onPlayerReadEnded() override {}
    void onPlayerStreams(const PlayedStream&, const PlayedStream*) override {}
    void onPlayerPacket(const AVPacket&) override {}

    std::shared_ptr<const StreamHeader> header;
    StreamIntake intake;
    RecordingPlayback playback{*this, intake};
};

/// 720p, 25 pictures a second.
const std::string& recording() {
    static const std::string file = [] {
        const CameraStream stream({.width = 1280, .height = 720, .pictures = 250, .noisy = true});
        return writeRecording(stream.header, stream.frames);
    }();
    return file;
}

void firstPicture(benchmark::State& state) {
    const TemporaryHome home;
    AccountData::getInstance()->setServerKey(RECORDING_SERVER_KEY);
    NetCameraEventsV3::getInstance()->setFrameKey(RECORDING_FRAME_KEY);
    RecordingStorage storage;
    storage.setDelay(LATENCY);
    int count = 0;
    for ([[maybe_unused]] auto pass : state) {
        RecordingFileData file;
        file.end = 10'000;
        file.baseUrl = storage.url();
        file.filePath = '/' + std::to_string(++count); // none that is known already
        storage.add(file.filePath, recording());
        Page page;
        const auto start = Clock::now();
        std::atomic<bool> isShown = false;
        const std::jthread poller([&isShown] {
            while (!isShown)
                isShown = getVideoFrame() != nullptr;
        });
        page.playback.play(std::make_shared<const RecordingList>(RecordingList{file}), 3000);
        while (!isShown) {
            std::this_thread::sleep_for(TICK);
            page.playback.update(std::chrono::duration<float>(TICK).count());
        }
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
    }
}

void bareAnswers(benchmark::State& state) {
    for ([[maybe_unused]] auto pass : state) {
        const auto start = Clock::now();
        std::this_thread::sleep_for(2 * LATENCY);
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
    }
}

BENCHMARK(bareAnswers)->UseManualTime()->Unit(benchmark::kMillisecond);
BENCHMARK(firstPicture)->UseManualTime()->Unit(benchmark::kMillisecond);

} // namespace
