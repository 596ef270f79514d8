#include "app/foundation/Crypto.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/EventCustonListenerManager.h"
#include "app/net/FrameFormat.h"
#include "app/net/LinuxNetConnect.h"
#include "app/net/RelayPage.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>

#include <condition_variable>
#include <mutex>
#include <string>

// Bytes a second of relayed video: from the socket, through the media connection, to the page's decrypted data.

namespace {

const std::string STREAM_KEY = "0123456789abcdef";

class Page : public RelayPage {
public:
    int getCameraId() const override { return 57; }
    void decryptStreamData(std::string_view data, StreamData /*kind*/) override {
        const std::size_t size = DecodeAES(STREAM_KEY, data).size();
        const std::lock_guard lock(m_mutex);
        m_received += size;
        m_changed.notify_all();
    }
    void expectStream() override {}
    void onStreamHeader(const std::string& /*header*/) override {}
    void resumePlayByService() override {}

    void waitFor(std::size_t size) {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [&] { return m_received >= size; });
        m_received -= size;
    }

private:
    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::size_t m_received = 0;
};

void relay(benchmark::State& state, FrameEncryption encryption) {
    constexpr int UNITS = 100;
    const auto unitSize = static_cast<std::size_t>(state.range(0));
    const TemporaryHome home;
    LoopbackServer server;
    setCurrentServer({"127.0.0.1", server.port()});
    AccountData::getInstance()->setAESKey(STREAM_KEY);
    ovq::EventCustonListenerManager::getInstance();

    RelayPageHolder holder;
    Page page;
    holder.set(&page);
    LinuxNetConnect connection([] { return 15; }, holder);
    connection.resume();
    server.accept();

    const std::string body = std::string("\2\0\0\0\x39\0\0\0\0", 9) + EncodeAES(STREAM_KEY, std::string(unitSize, 'x'));
    const std::string frame = buildFrame({.command = FrameCommand::RELAY_MEDIA}, body, encryption, STREAM_KEY);
    std::string burst;
    for (int i = 0; i < UNITS; ++i)
        burst += frame;
    for ([[maybe_unused]] auto pass : state) {
        server.write(burst);
        page.waitFor(UNITS * unitSize);
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(UNITS * unitSize));
}

BENCHMARK_CAPTURE(relay, plain_frames, FRAME_PLAIN)->Arg(1'000)->Arg(50'000)->UseRealTime();
BENCHMARK_CAPTURE(relay, encrypted_frames, FRAME_AES)->Arg(1'000)->Arg(50'000)->UseRealTime();

} // namespace
