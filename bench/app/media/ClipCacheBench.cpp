#include "app/media/upload/LocalStorageB2Cache.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/foundation/JsonHelpers.h"
#include "app/net/AccountData.h"
#include "app/net/ConnectionValues.h"
#include "app/net/LinuxNetMgr.h"
#include "tests/app/media/upload/EncryptedCamera.h"
#include "tests/support/LoopbackServer.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>
#include <openssl/evp.h>

#include <array>
#include <chrono>
#include <thread>
#include <vector>

// What an hour of one camera at 1 Mbit/s costs the thread of its stream: cut into recordings, beside the bare
// encryption of the same bytes in the same run.

namespace {

constexpr std::uint32_t GROUP_TIME = 2000; // milliseconds
constexpr std::uint32_t HOUR = 3'600'000;

/// A key frame and what follows it until the next one.
std::vector<EncryptedCamera::Piece> makeGroup() {
    std::vector<EncryptedCamera::Piece> pieces = {EncryptedCamera::makeKeyFrame(0, 50'000)};
    const std::string run(200'000, 'x');
    constexpr std::size_t PIECE = 4000; // a picture
    for (std::size_t start = 0; start < run.size(); start += PIECE)
        pieces.push_back({false, 0, run.substr(start, PIECE)});
    return pieces;
}

template <typename Take>
void forHour(benchmark::State& state, Take take) {
    const std::vector<EncryptedCamera::Piece> group = makeGroup();
    std::int64_t bytes = 0;
    for ([[maybe_unused]] auto pass : state)
        for (std::uint32_t time = 0; time < HOUR; time += GROUP_TIME)
            for (const EncryptedCamera::Piece& piece : group) {
                take(time, piece);
                bytes += static_cast<std::int64_t>(piece.bytes.size());
            }
    state.SetBytesProcessed(bytes);
}

void throughCache(benchmark::State& state) {
    const TemporaryHome home;
    WritablePath = home.path();
    LoopbackServer server;
    setCurrentServer({"127.0.0.1", server.port()});
    setClientAddrId(7);
    AccountData* account = AccountData::getInstance();
    account->setServerKey(STREAM_KEY);
    account->takeCloudPlans(stringToJson(R"([{"plan_id":"home_30_const","plan_period":720}])"));
    account->parseSubscriptions(R"({"status":1,"list":[{"id":301,"camera_id":57,"plan":"home_30_const"}]})");
    server.accept();
    while (LinuxNetMgr::getInstance()->GetConnectState() != ConnectState::CONNECTED)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));

    LocalStorageB2Cache cache;
    cache.setCameraId(57);
    cache.start(EncryptedCamera::makeHeader());
    bool isMoving = false;
    forHour(state, [&](std::uint32_t time, const EncryptedCamera::Piece& piece) {
        cache.pushFrame(piece.isKeyFrame, time, piece.bytes, isMoving);
    });
}

void plainAes(benchmark::State& state) {
    std::vector<unsigned char> out(1 << 16);
    const unsigned char iv[16] = {};
    EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
    EVP_EncryptInit_ex(context, EVP_aes_128_cbc(), nullptr, reinterpret_cast<const unsigned char*>(STREAM_KEY.data()),
                       iv);
    int written = 0;
    forHour(state, [&](std::uint32_t, const EncryptedCamera::Piece& piece) {
        EVP_EncryptUpdate(context, out.data(), &written, reinterpret_cast<const unsigned char*>(piece.bytes.data()),
                          static_cast<int>(piece.bytes.size()));
        benchmark::ClobberMemory();
    });
    EVP_CIPHER_CTX_free(context);
}

BENCHMARK(plainAes)->Unit(benchmark::kMillisecond);
BENCHMARK(throughCache)->Unit(benchmark::kMillisecond);

} // namespace
