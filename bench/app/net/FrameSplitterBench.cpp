#include "app/net/FrameFormat.h"
#include "app/net/FrameSplitter.h"

#include <benchmark/benchmark.h>

#include <string>
#include <string_view>

// Bytes a second of a received stream, from reads of 16 KB to decrypted payloads.

namespace {

constexpr std::size_t READ_SIZE = 16'384;
const std::string FRAME_KEY = "0123456789abcdef";

void split(benchmark::State& state, std::size_t frameSize, FrameEncryption encryption) {
    const std::string frame =
        buildFrame({.command = FrameCommand::CAMERA_LIST, .type = FRAME_REPLY},
                   std::string(frameSize - FRAME_HEADER_SIZE - FRAME_OVERHEAD, 'x'), encryption, FRAME_KEY);
    std::string stream;
    while (stream.size() < 4'000'000)
        stream += frame;
    std::size_t received = 0;
    FrameSplitter splitter(
        [] { return FRAME_KEY; },
        [&received](FrameEncryption /*encryption*/, std::string_view payload) { received += payload.size(); });
    for ([[maybe_unused]] auto pass : state)
        for (std::size_t at = 0; at < stream.size(); at += READ_SIZE)
            splitter.feed(std::string_view(stream).substr(at, READ_SIZE));
    benchmark::DoNotOptimize(received);
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(stream.size()));
}

BENCHMARK_CAPTURE(split, plain_100_bytes, 100, FRAME_PLAIN);
BENCHMARK_CAPTURE(split, plain_1_MB, 1'000'000, FRAME_PLAIN);
BENCHMARK_CAPTURE(split, encrypted_100_bytes, 100, FRAME_AES);
BENCHMARK_CAPTURE(split, encrypted_1_MB, 1'000'000, FRAME_AES);

} // namespace
