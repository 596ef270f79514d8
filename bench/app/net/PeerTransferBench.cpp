#include "app/foundation/GlobalConfiguration.h"
#include "app/net/AccountData.h"
#include "app/net/P2PClient.h"
#include "tests/support/NetworkNamespace.h"
#include "tests/support/PeerLine.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <chrono>
#include <string>
#include <thread>

// Bytes a second of a live stream, from the camera's units to the viewer's, over a loopback line that loses some
// datagrams.

namespace {

void transfer(benchmark::State& state, double lost) {
    constexpr std::size_t IN_FLIGHT = 300'000;
    constexpr std::size_t UNIT_SIZE = 10'000;
    std::atomic<std::size_t> received = 0;
    PeerLine line({.lost = lost});
    P2PClient camera(PeerLine::HOST, PeerLine::PORT, P2PClient::Role::CAMERA, [](auto) {});
    P2PClient viewer(PeerLine::HOST, PeerLine::PORT, P2PClient::Role::VIEWER,
                     [&received](std::string_view unit) { received += unit.size(); });
    while (!viewer.connectToPeer(PeerLine::CAMERA_ID) || !camera.isRegistered())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    while (viewer.getPeerState(PeerLine::CAMERA_ID) != P2PClient::PeerState::HEARD)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    viewer.sendDataRequest(PeerLine::CAMERA_ID, P2PInputBuffer::LIVE_STREAM, 1);

    const auto fields = packInt32(57, static_cast<int>(UNIT_SIZE - P2PInputBuffer::LIVE_HEADER_SIZE));
    std::string unit = '\1' + std::string(fields.data(), fields.size());
    unit.resize(UNIT_SIZE);
    while (!camera.sendToPeers(P2PInputBuffer::LIVE_STREAM, unit))
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    unit[0] = 2;
    std::size_t sent = UNIT_SIZE;
    for ([[maybe_unused]] auto pass : state) {
        for (const std::size_t end = sent + 1'000'000; sent < end; sent += UNIT_SIZE) {
            while (sent > received + IN_FLIGHT)
                std::this_thread::yield();
            camera.sendToPeers(P2PInputBuffer::LIVE_STREAM, unit);
        }
    }
    state.SetBytesProcessed(state.iterations() * 1'000'000);
}

void prepare() {
    static const NetworkNamespace network;
    static const TemporaryHome home;
    WritablePath = home.path();
    AccountData::getInstance();
}

void lossless(benchmark::State& state) {
    prepare();
    transfer(state, 0);
}
void onePercentLost(benchmark::State& state) {
    prepare();
    transfer(state, 0.01);
}

BENCHMARK(lossless)->UseRealTime();
BENCHMARK(onePercentLost)->UseRealTime();

} // namespace
