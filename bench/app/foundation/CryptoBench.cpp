#include "app/foundation/Crypto.h"

#include <benchmark/benchmark.h>
#include <openssl/evp.h>
#include <vector>

// Media encryption beside what OpenSSL itself does in the same run: the ratio of the two speeds is what counts.
namespace {

const std::string KEY = "0123456789abcdef";

void mediaBuffer(benchmark::State& state, std::string (*run)(std::string_view, std::string_view, unsigned char*)) {
    const std::string data(static_cast<std::size_t>(state.range(0)), 'x');
    unsigned char iv[16] = {};
    for (auto _ : state)
        benchmark::DoNotOptimize(run(KEY, data, iv));
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations()) * state.range(0));
}

/// One context and one output buffer for the whole run.
void openssl(benchmark::State& state, int encrypt) {
    const std::vector<unsigned char> data(static_cast<std::size_t>(state.range(0)), 'x');
    std::vector<unsigned char> out(data.size() + 16);
    const unsigned char iv[16] = {};
    EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
    EVP_CipherInit_ex(context, EVP_aes_128_cbc(), nullptr, reinterpret_cast<const unsigned char*>(KEY.data()), iv,
                      encrypt);
    EVP_CIPHER_CTX_set_padding(context, 0);
    int written = 0;
    for (auto _ : state) {
        EVP_CipherUpdate(context, out.data(), &written, data.data(), static_cast<int>(data.size()));
        benchmark::ClobberMemory();
    }
    EVP_CIPHER_CTX_free(context);
    state.SetBytesProcessed(static_cast<std::int64_t>(state.iterations()) * state.range(0));
}

// A packet, a usual frame, a key frame.
BENCHMARK_CAPTURE(openssl, encrypt, 1)->Arg(1 << 10)->Arg(16 << 10)->Arg(256 << 10);
BENCHMARK_CAPTURE(mediaBuffer, encrypt, EncodeAESBuffer)->Arg(1 << 10)->Arg(16 << 10)->Arg(256 << 10);
BENCHMARK_CAPTURE(openssl, decrypt, 0)->Arg(1 << 10)->Arg(16 << 10)->Arg(256 << 10);
BENCHMARK_CAPTURE(mediaBuffer, decrypt, DecodeAESBuffer)->Arg(1 << 10)->Arg(16 << 10)->Arg(256 << 10);

} // namespace
