#include "app/player/StreamIntake.h"

#include "app/foundation/Crypto.h"
#include "app/foundation/StringHelpers.h"
#include "app/net/AccountData.h"
#include "tests/support/TemporaryHome.h"

#include <benchmark/benchmark.h>
#include <openssl/evp.h>

#include <string>
#include <vector>

// Bytes a second from a camera's encrypted pieces to units for the player, beside the bare decryption in the same run.

namespace {

const std::string KEY = "0123456789abcdef";
constexpr std::size_t PIECE = 8192;

/// A second of 1080p video at 4 Mbit/s.
std::string encryptedSecond() {
    std::string bytes;
    for (int i = 0; i < 25; ++i) {
        const std::string payload(20'000, static_cast<char>(i));
        bytes += static_cast<char>(i == 0 ? StreamFrame::KEY_FRAME : StreamFrame::VIDEO) + int32ToBigEndian(i * 40) +
                 int32ToBigEndian(static_cast<int>(payload.size())) + payload;
    }
    bytes.resize((bytes.size() + 15) / 16 * 16);
    unsigned char chain[16] = {};
    return EncodeAESBuffer(KEY, bytes, chain);
}

template <typename Take>
void forPieces(const std::string& bytes, Take take) {
    for (std::size_t start = 0; start < bytes.size(); start += PIECE)
        take(std::string_view(bytes).substr(start, PIECE));
}

void piecesToUnits(benchmark::State& state) {
    const TemporaryHome home;
    AccountData::getInstance()->setStreamKey(KEY);
    const std::string bytes = encryptedSecond();
    StreamIntake intake;
    for ([[maybe_unused]] auto pass : state) {
        intake.open();
        forPieces(bytes, [&](std::string_view piece) { intake.receive(piece, RelayPage::StreamData::PIECE); });
        for (int i = 0; i < 25; ++i)
            benchmark::DoNotOptimize(intake.pop({}));
    }
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(bytes.size()));
}

void plainAes(benchmark::State& state) {
    const std::string bytes = encryptedSecond();
    std::vector<unsigned char> out(PIECE + 16);
    const unsigned char iv[16] = {};
    EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
    EVP_DecryptInit_ex(context, EVP_aes_128_cbc(), nullptr, reinterpret_cast<const unsigned char*>(KEY.data()), iv);
    EVP_CIPHER_CTX_set_padding(context, 0);
    int written = 0;
    for ([[maybe_unused]] auto pass : state) {
        forPieces(bytes, [&](std::string_view piece) {
            EVP_DecryptUpdate(context, out.data(), &written, reinterpret_cast<const unsigned char*>(piece.data()),
                              static_cast<int>(piece.size()));
            benchmark::ClobberMemory();
        });
    }
    EVP_CIPHER_CTX_free(context);
    state.SetBytesProcessed(state.iterations() * static_cast<std::int64_t>(bytes.size()));
}

BENCHMARK(plainAes);
BENCHMARK(piecesToUnits);

} // namespace
