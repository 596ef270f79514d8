#include "app/net/AccountData.h"
#include "app/net/hub/FtpClips.h"
#include "app/net/hub/FtpServer.h"
#include "tests/support/LoopbackClient.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

#include <cstdio>
#include <ctime>
#include <fcntl.h>
#include <string>
#include <thread>
#include <unistd.h>

// The processor time that a hub takes for a clip of 100 MB which a camera uploads, and beside it that of a bare loop
// from the socket to the file. The ratio is what counts.

namespace {

constexpr std::size_t PIECE_SIZE = 1'000'000;
constexpr int PIECE_COUNT = 100;

double readClock(clockid_t clock) {
    timespec time = {};
    ::clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

/// Of all threads but this one, which plays the camera.
double serverTime() {
    return readClock(CLOCK_PROCESS_CPUTIME_ID) - readClock(CLOCK_THREAD_CPUTIME_ID);
}

void sendClip(const LoopbackClient& camera) {
    static const std::string piece(PIECE_SIZE, 'c');
    for (int i = 0; i < PIECE_COUNT; ++i)
        camera.write(piece);
    camera.finish();
}

void bareLoop(benchmark::State& state) {
    constexpr std::size_t BUFFER_SIZE = 262'144;
    const TemporaryHome home;
    const std::string path = home.path() + "clip";
    const int listening = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address = {AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t length = sizeof address;
    ::bind(listening, reinterpret_cast<sockaddr*>(&address), length);
    ::listen(listening, 1);
    ::getsockname(listening, reinterpret_cast<sockaddr*>(&address), &length);
    for ([[maybe_unused]] auto pass : state) {
        const LoopbackClient camera(ntohs(address.sin_port));
        const double start = serverTime();
        std::thread server([&] {
            const int client = ::accept(listening, nullptr, nullptr);
            const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
            std::string buffer(BUFFER_SIZE, '\0');
            ssize_t count = 0;
            while ((count = ::recv(client, buffer.data(), buffer.size(), 0)) > 0)
                if (::write(file, buffer.data(), static_cast<std::size_t>(count)) != count)
                    state.SkipWithError("The disk is full.");
            ::close(file);
            ::close(client);
        });
        sendClip(camera);
        server.join();
        state.SetIterationTime(serverTime() - start);
        std::remove(path.c_str());
    }
    ::close(listening);
}

/// The next reply that begins with `code`.
std::string readReply(const LoopbackClient& camera, const std::string& code) {
    std::string line;
    do {
        line.clear();
        while (!line.ends_with('\n'))
            line += camera.read(1);
    } while (!line.starts_with(code));
    return line;
}

void hub(benchmark::State& state) {
    const TemporaryHome home;
    AccountData::getInstance()->setFtpPassword("gull");
    AccountData::getInstance()->setAccountId(12);
    FtpClips clips(home.path());
    FtpServer server;
    server.setLoginCallback([&](int client, const std::string& user, const std::string& password) {
        clips.onLogin(client, user, password);
    });
    server.setStoreBeginCallback([&](int client) { clips.onStoreBegin(client); });
    server.setDataReceivedCallback(
        [&](int client, const std::string& bytes, int count) { clips.onData(client, bytes, count); });
    server.setStoreEndCallback([&](int client) { clips.onStoreEnd(client); });
    int port = 30'000;
    while (server.start("127.0.0.1", port, 0) != 0)
        ++port;

    const LoopbackClient camera(port);
    camera.write("USER 12-7\r\nPASS gull\r\n");
    readReply(camera, "230");
    for ([[maybe_unused]] auto pass : state) {
        camera.write("PASV\r\n");
        int high = 0;
        int low = 0;
        std::sscanf(readReply(camera, "227").c_str(), "%*[^(](%*d,%*d,%*d,%*d,%d,%d)", &high, &low);
        const double start = serverTime();
        const LoopbackClient data(256 * high + low);
        camera.write("STOR clip.mp4\r\n");
        sendClip(data);
        readReply(camera, "226");
        state.SetIterationTime(serverTime() - start);
        for (const FtpClip& clip : clips.takeComplete())
            std::remove(clip.path.c_str());
    }
}

void setUp(benchmark::internal::Benchmark* benchmark) {
    benchmark->UseManualTime()->Iterations(10)->Unit(benchmark::kMillisecond);
}

BENCHMARK(bareLoop)->Apply(setUp);
BENCHMARK(hub)->Apply(setUp);

} // namespace
