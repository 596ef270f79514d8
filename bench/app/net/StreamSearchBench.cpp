#include "app/net/ipcamera/StreamSearch.h"

#include "tests/support/HttpServer.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int SOURCES = 30;
constexpr int GOOD_SOURCES = 2; // at the end

/// A sound of a thousand silent samples.
std::string waveFile() {
    using namespace std::string_literals;
    return "RIFF\x0c\x04\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0\x40\x1f\0\0\x40\x1f\0\0\x01\0\x08\0data\xe8\x03\0\0"s +
           std::string(1000, '\x80');
}

/// From the user's press until the page has what it shows next: a model with many sources, most on closed ports.
void searchStream(benchmark::State& state) {
    const HttpServer camera([](const std::string&, const HttpServer::Write&) {
        return "HTTP/1.0 200 OK\r\nContent-Length: 1044\r\n\r\n" + waveFile();
    });
    const int port = std::stoi(camera.url("").substr(std::string("http://127.0.0.1:").size()));
    StreamSearchRequest request;
    request.cameraIp = "127.0.0.1";
    for (int i = 0; i < SOURCES; ++i) {
        IpCameraInfo source;
        source.protocol = "http://";
        source.port = i < SOURCES - GOOD_SOURCES ? i + 1 : port;
        source.url = "live";
        request.sources.push_back(source);
    }
    if (state.range(0) == 1) // the bare work: only the one that opens
        request.sources = {request.sources.back()};
    for ([[maybe_unused]] auto _ : state)
        if (!findStream(request, {}).stream)
            state.SkipWithError("no stream");
}

BENCHMARK(searchStream)->ArgName("onlyTheGoodOne")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
