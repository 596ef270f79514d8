#include "app/net/AccountData.h"
#include "app/net/P2PClient.h"
#include "app/shell/GlobalConfiguration.h"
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
    constexpr std::size_t inFlight = 300'000;
    constexpr std::size_t unitSize = 10'000;
    std::atomic<std::size_t> received = 0;
    PeerLine line({.lost = lost});
    P2PClient camera(PeerLine::Host, PeerLine::Port, P2PClient::Role::Camera, [](auto) {});
    P2PClient viewer(PeerLine::Host, PeerLine::Port, P2PClient::Role::Viewer,
                     [&received](std::string_view unit) { received += unit.size(); });
    while (!viewer.connectToPeer(PeerLine::CameraId) || !camera.isRegistered()) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    while (viewer.getPeerState(PeerLine::CameraId) != P2PClient::PeerState::Heard) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    viewer.sendDataRequest(PeerLine::CameraId, P2PInputBuffer::LiveStream, 1);

    const auto fields = packInt32(57, static_cast<int>(unitSize - P2PInputBuffer::LiveHeaderSize));
    std::string unit = '\1' + std::string(fields.data(), fields.size());
    unit.resize(unitSize);
    while (!camera.sendToPeers(P2PInputBuffer::LiveStream, unit)) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    unit[0] = 2;
    std::size_t sent = unitSize;
    for ([[maybe_unused]] auto pass : state) {
        for (const std::size_t end = sent + 1'000'000; sent < end; sent += unitSize) {
            while (sent > received + inFlight) {
                std::this_thread::yield();
            }
            camera.sendToPeers(P2PInputBuffer::LiveStream, unit);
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
