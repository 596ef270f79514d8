#include "app/media/capture/encoding/FFmpegEncoder.h"
#include "app/media/capture/encoding/H264Encoder.h"
#include "app/media/capture/stream/CameraServer.h"
#include "app/media/player/MediaPointers.h"
#include "app/media/serving/LocalCameraServer.h"
#include "app/net/AccountData.h"
#include "app/net/TcpListener.h"
#include "app/net/WakeEvent.h"
#include "app/net/account/StoredSecrets.h"
#include "bench/support/Median.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <poll.h>
#include <random>

// From a captured picture to its first byte on a viewer's socket: through the camera's server, and beside it the same
// encoder that writes into a socket itself. The ratio is what counts.

namespace {

using Clock = std::chrono::steady_clock;
constexpr int FRAME_RATE = 30;

/// A picture of which a part is new each time.
class Scene {
public:
    Scene(int width, int height) {
        m_picture->format = AV_PIX_FMT_NV12;
        m_picture->width = width;
        m_picture->height = height;
        av_frame_get_buffer(m_picture.get(), 0);
        std::fill_n(m_picture->data[1], m_picture->linesize[1] * height / 2, std::uint8_t(128));
        for (int i = 0; i < m_picture->linesize[0] * height; ++i)
            m_picture->data[0][i] = static_cast<std::uint8_t>(i / m_picture->linesize[0] / 3);
    }

    const AVFrame& next() {
        for (int i = 0; i < m_picture->linesize[0] * m_picture->height / 8; ++i)
            m_picture->data[0][i] = static_cast<std::uint8_t>(100 + m_random() % 16);
        m_picture->pts += 1000 / FRAME_RATE;
        return *m_picture;
    }

private:
    FramePointer m_picture{av_frame_alloc()};
    std::minstd_rand m_random;
};

/// The viewer's end.
class Viewer {
public:
    explicit Viewer(std::uint16_t port) : m_socket(TcpSocket::connect("127.0.0.1", port, {}, 5000, m_never)) {
        m_socket.write("GET_VIDEO");
    }

    bool waitForByte(int milliseconds) const {
        pollfd socket = {m_socket.getDescriptor(), POLLIN, 0};
        return ::poll(&socket, 1, milliseconds) > 0;
    }
    /// All of the picture.
    void drain() {
        constexpr int PAUSE = 5; // milliseconds
        while (waitForByte(PAUSE))
            m_socket.read(m_buffer.data(), m_buffer.size());
    }

private:
    WakeEvent m_never;
    TcpSocket m_socket;
    std::string m_buffer = std::string(1 << 20, '\0');
};

/// `send` encodes one picture and lets it go to the viewer.
template <typename Send>
void measure(benchmark::State& state, Viewer& viewer, Scene& scene, const Send& send) {
    do // until the stream runs
        send(scene.next());
    while (!viewer.waitForByte(100));
    viewer.drain();

    std::vector<double> times;
    for ([[maybe_unused]] auto pass : state) {
        const AVFrame& picture = scene.next();
        const Clock::time_point start = Clock::now();
        send(picture);
        if (!viewer.waitForByte(1000))
            state.SkipWithError("The picture didn't arrive.");
        const double time = std::chrono::duration<double>(Clock::now() - start).count();
        state.SetIterationTime(time);
        times.push_back(1000 * time);
        viewer.drain();
    }
    state.counters["median_ms"] = median(times);
}

H264Encoder::Format getFormat(const benchmark::State& state) {
    return {static_cast<int>(state.range(0)), static_cast<int>(state.range(1)), FRAME_RATE, 2'000'000};
}

void throughServer(benchmark::State& state) {
    protectStoredSecrets();
    AccountData::getInstance()->setStreamKey("0123456789abcdef");
    const H264Encoder::Format format = getFormat(state);
    H264Encoder encoder;
    encoder.open(format);
    CameraServer::getInstance()->setPictureSize(format.width, format.height);
    FFmpegEncoder units(*CameraServer::getInstance());
    const LocalCameraServer server(0);
    Viewer viewer(server.getPort());
    Scene scene(format.width, format.height);
    measure(state, viewer, scene, [&](const AVFrame& picture) {
        encoder.encode(picture, [&](std::string_view unit) { units.pushNal(unit); });
        units.endPicture();
    });
}

void bareLoop(benchmark::State& state) {
    const H264Encoder::Format format = getFormat(state);
    H264Encoder encoder;
    encoder.open(format);
    const WakeEvent never;
    const TcpListener listener(0);
    Viewer viewer(listener.getPort());
    TcpSocket socket = listener.accept(never);
    Scene scene(format.width, format.height);
    measure(state, viewer, scene, [&](const AVFrame& picture) {
        encoder.encode(picture, [&](std::string_view unit) {
            while (!unit.empty() && socket.waitForRoom(1000))
                unit.remove_prefix(socket.write(unit).count);
        });
    });
}

void setUp(benchmark::internal::Benchmark* benchmark) {
    benchmark->Args({640, 480})->Args({1280, 720})->UseManualTime()->Iterations(150)->Unit(benchmark::kMillisecond);
}

BENCHMARK(bareLoop)->Apply(setUp);
BENCHMARK(throughServer)->Apply(setUp);

} // namespace
