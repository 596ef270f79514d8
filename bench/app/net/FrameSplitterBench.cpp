#include "app/net/FrameFormat.h"
#include "app/net/FrameSplitter.h"

#include <benchmark/benchmark.h>

#include <string>
#include <string_view>

// Bytes a second of a received stream, from reads of 16 KB to decrypted payloads.

namespace {

constexpr std::size_t ReadSize = 16'384;
const std::string FrameKey = "0123456789abcdef";

void split(benchmark::State& state, std::size_t frameSize, int encryption) {
    const std::string frame =
        buildFrame({.command = 36, .type = FrameReply}, std::string(frameSize - FrameHeaderSize - FrameOverhead, 'x'),
                   encryption, FrameKey);
    std::string stream;
    while (stream.size() < 4'000'000) {
        stream += frame;
    }
    std::size_t received = 0;
    FrameSplitter splitter([] { return FrameKey; },
                           [&received](int /*encryption*/, std::string_view payload) { received += payload.size(); });
    for ([[maybe_unused]] auto pass : state) {
        for (std::size_t at = 0; at < stream.size(); at += ReadSize) {
            splitter.feed(std::string_view(stream).substr(at, ReadSize));
        }
    }
    benchmark::DoNotOptimize(received);
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(stream.size()));
}

BENCHMARK_CAPTURE(split, plain_100_bytes, 100, FramePlain);
BENCHMARK_CAPTURE(split, plain_1_MB, 1'000'000, FramePlain);
BENCHMARK_CAPTURE(split, encrypted_100_bytes, 100, FrameAES);
BENCHMARK_CAPTURE(split, encrypted_1_MB, 1'000'000, FrameAES);

} // namespace
