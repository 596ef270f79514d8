#include "app/foundation/StreamProbe.h"
#include "app/media/hub/EncryptVideoB2Client.h"
#include "app/media/player/MediaPointers.h"
#include "app/net/AccountData.h"
#include "tests/support/RtspCamera.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <chrono>
#include <ctime>
#include <memory>
#include <string>
#include <thread>
#include <utility>
#include <vector>

extern "C" {
#include <libavformat/avformat.h>
}

// The processor time that a hub takes in a second to record 16 cameras, and beside it that of the bare reading of their
// streams. The ratio is what counts. With --benchmark_repetitions and --benchmark_enable_random_interleaving they take
// turns.

namespace {

using namespace std::chrono_literals;

constexpr int CAMERA_COUNT = 16;
constexpr std::chrono::seconds RUN_UP = 60s; // until every buffer has been filled once
constexpr std::chrono::seconds SPAN = 8s;

double processorTime() {
    timespec time = {};
    ::clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

/// One for each run: it doesn't always survive that all of its viewers leave at once.
RtspCamera startCamera() {
    ::setenv("BRINDLEMAR_RESOURCES", RESOURCES, 1);
    return RtspCamera({"any", "--sound", "aac", "--snow", "--shared"});
}

void measure(benchmark::State& state) {
    std::this_thread::sleep_for(RUN_UP);
    for ([[maybe_unused]] auto pass : state) {
        const double start = processorTime();
        std::this_thread::sleep_for(SPAN);
        state.SetIterationTime((processorTime() - start) / static_cast<double>(SPAN.count()));
    }
}

/// With the hub's options.
void readStream(const std::string& url, const std::atomic<bool>& isWanted, std::atomic<int>& openStreams) {
    constexpr std::pair<const char*, const char*> OPTIONS[] = {{"protocol_whitelist", NETWORK_PROTOCOLS},
                                                               {"probesize", "38000"},
                                                               {"timeout", "5000000"},
                                                               {"min_port", "25000"},
                                                               {"max_port", "40000"}};
    AVDictionary* options = nullptr;
    for (const auto& [name, value] : OPTIONS)
        av_dict_set(&options, name, value, 0);
    AVFormatContext* input = nullptr;
    const int result = avformat_open_input(&input, url.c_str(), nullptr, &options);
    av_dict_free(&options);
    if (result < 0)
        return;
    if (avformat_find_stream_info(input, nullptr) >= 0) {
        ++openStreams;
        const PacketPointer packet(av_packet_alloc());
        while (isWanted && av_read_frame(input, packet.get()) >= 0)
            av_packet_unref(packet.get());
        --openStreams;
    }
    avformat_close_input(&input);
}

void bareReading(benchmark::State& state) {
    const RtspCamera camera = startCamera();
    std::atomic<bool> isWanted = true;
    std::atomic<int> openStreams = 0;
    std::vector<std::jthread> threads;
    for (int i = 0; i < CAMERA_COUNT; ++i)
        threads.emplace_back([&, url = camera.url()] {
            while (isWanted) // as the hub, which tries again too
                readStream(url, isWanted, openStreams);
        });
    measure(state);
    if (openStreams != CAMERA_COUNT)
        state.SkipWithError("Not all streams were open.");
    isWanted = false;
}

/// Nobody is signed in, so that finished recordings go nowhere. `plan` is the storage of all cameras.
void record(benchmark::State& state, const std::string& plan) {
    const RtspCamera camera = startCamera();
    const TemporaryHome home;
    AccountData* account = AccountData::getInstance();
    account->setStreamKey("0123456789abcdef");
    std::string subscriptions;
    for (int id = 1; id <= CAMERA_COUNT; ++id) {
        const std::string number = std::to_string(id);
        subscriptions.append(subscriptions.empty() ? "" : ",")
            .append(R"({"plan":")" + plan + R"(","id":)" + number + R"(,"camera_id":)" + number + '}');
    }
    account->parseSubscriptions(R"({"status":1,"list":[)" + subscriptions + "]}");

    std::vector<std::unique_ptr<EncryptVideoB2Client>> recorders;
    for (int id = 1; id <= CAMERA_COUNT; ++id)
        recorders
            .emplace_back(
                std::make_unique<EncryptVideoB2Client>(camera.url(), id, RecordingTarget::Place::CLOUD_STORAGE))
            ->start();
    measure(state);
}

void setUp(benchmark::internal::Benchmark* benchmark) {
    benchmark->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
}

BENCHMARK(bareReading)->Apply(setUp);
BENCHMARK_CAPTURE(record, allTheTime, "home_30_const")->Apply(setUp);
BENCHMARK_CAPTURE(record, whatMoves, "home_30")->Apply(setUp);

} // namespace
