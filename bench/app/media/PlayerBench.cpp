#include "app/media/player/PictureConverter.h"
#include "app/media/player/Player.h"
#include "app/media/player/PlayerClock.h"
#include "bench/support/Median.h"
#include "tests/support/CameraStream.h"
#include "tests/support/StreamPage.h"

#include <benchmark/benchmark.h>

#include <ctime>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// The player beside a bare loop of the same libraries, which decodes and converts and does nothing else. The ratios are
// what counts.

namespace {

constexpr int PICTURES_PER_SECOND = 25;

const CameraStream& getStream() {
    static const CameraStream stream(
        {.width = 1920, .height = 1080, .pictures = 10 * PICTURES_PER_SECOND, .noisy = true});
    return stream;
}

double processorSeconds() {
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

/// Sleeps until the camera would send the unit.
void waitFor(const StreamFrame& unit, PlayerTime start) {
    std::this_thread::sleep_until(start + PlayerSeconds(unit.timestamp / 1000.0));
}

/// Decodes and converts the first pictures, at the camera's pace: caches forget between pictures.
void runBareLoop(int pictures) {
    const PlayerTime start = playerNow();
    const CameraStream& stream = getStream();
    const AVCodec* decoder = avcodec_find_decoder(AV_CODEC_ID_H264);
    const CodecPointer codec(avcodec_alloc_context3(decoder));
    codec->thread_count = 0;
    codec->thread_type = FF_THREAD_SLICE;
    avcodec_open2(codec.get(), decoder, nullptr);
    const FramePointer frame(av_frame_alloc());
    PictureConverter converter;
    const auto decode = [&](const std::string& bytes) {
        const PacketPointer packet(av_packet_alloc());
        av_new_packet(packet.get(), static_cast<int>(bytes.size()));
        std::memcpy(packet->data, bytes.data(), bytes.size());
        avcodec_send_packet(codec.get(), packet.get());
        while (avcodec_receive_frame(codec.get(), frame.get()) >= 0)
            benchmark::DoNotOptimize(converter.convert(*frame));
    };
    bool first = true;
    for (const StreamFrame& unit : stream.frames) {
        if (unit.isAudio())
            continue;
        waitFor(unit, start);
        decode(std::exchange(first, false) ? stream.header.videoExtradata + unit.payload : unit.payload);
        if (--pictures == 0)
            return;
    }
}

class Play {
public:
    Play() {
        m_page.header = std::make_shared<StreamHeader>(getStream().header);
        startPlayer(PAGE_STREAM, m_page);
    }
    ~Play() {
        playerDetachView();
        playerExit();
    }

    StreamPage& page() { return m_page; }

private:
    StreamPage m_page;
};

/// Ten seconds of a live camera. The bare loop runs in a process of its own at the same time, so that whatever else the
/// machine does slows both.
void processorTime(benchmark::State& state) {
    const CameraStream& stream = getStream();
    for (auto _ : state) {
        const pid_t bareLoop = ::fork();
        if (bareLoop == 0) {
            runBareLoop(static_cast<int>(stream.frames.size()));
            ::_exit(0);
        }

        const double start = processorSeconds();
        int pictures = 0;
        {
            Play play;
            std::jthread camera([&] {
                const PlayerTime start = playerNow();
                for (const StreamFrame& unit : stream.frames) {
                    waitFor(unit, start);
                    play.page().push(unit);
                }
            });
            for (const PlayerTime end = playerNow() + PlayerSeconds(10.2); playerNow() < end;)
                pictures += getVideoFrame() != nullptr;
        }
        const double player = processorSeconds() - start;
        rusage usage{};
        ::wait4(bareLoop, nullptr, 0, &usage);
        const auto seconds = [](const timeval& time) { return time.tv_sec + time.tv_usec / 1e6; };
        const double bare = seconds(usage.ru_utime) + seconds(usage.ru_stime);
        state.counters["bare_s"] = bare;
        state.counters["player_s"] = player;
        state.counters["ratio"] = player / bare;
        state.counters["pictures"] = pictures;
    }
}

void firstPicture(benchmark::State& state) {
    std::vector<double> bare;
    std::vector<double> player;
    for (auto _ : state) {
        PlayerTime start = playerNow();
        runBareLoop(1);
        bare.push_back((playerNow() - start).count() * 1000);

        start = playerNow();
        Play play;
        play.page().push(getStream().frames[0]);
        while (!getVideoFrame()) {
        }
        player.push_back((playerNow() - start).count() * 1000);
    }
    state.counters["bare_ms"] = median(bare);
    state.counters["player_ms"] = median(player);
    state.counters["ratio"] = median(player) / median(bare);
}

/// A camera that has sent one picture and then nothing.
void quietCamera(benchmark::State& state) {
    Play play;
    play.page().push(getStream().frames[0]);
    while (!getVideoFrame()) {
    }
    for (auto _ : state) {
        const double start = processorSeconds();
        for (const PlayerTime end = playerNow() + PlayerSeconds(3); playerNow() < end;)
            getVideoFrame();
        state.counters["processor_percent"] = (processorSeconds() - start) / 3 * 100;
    }
}

BENCHMARK(processorTime)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(firstPicture)->Iterations(50)->Unit(benchmark::kMillisecond);
BENCHMARK(quietCamera)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
