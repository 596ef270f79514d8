#include "engine/platform/image/JpegReader.h"
#include "engine/platform/image/JpegWriter.h"
#include "engine/platform/image/PngReader.h"
#include "engine/platform/image/PngWriter.h"
#include "engine/platform/image/PvrtcDecoder.h"

#include <benchmark/benchmark.h>
#include <cmath>
#include <csetjmp>
#include <cstdio>
#include <jpeglib.h>
#include <memory>
#include <png.h>
#include <random>
#include <vector>

// What the engine adds to a library's own decoding of a 1080p picture: compare Png with LibpngAlone and Jpeg with
// LibjpegAlone. Each turn starts without a buffer, as a texture's loading does.

namespace {

constexpr int K_WIDTH = 1920;
constexpr int K_HEIGHT = 1080;

/// A scene like a camera's: soft shades, a few edges, some noise, partly translucent.
std::vector<std::uint8_t> makePicture(int channels) {
    std::vector<std::uint8_t> pixels;
    std::minstd_rand random(1);
    for (int y = 0; y < K_HEIGHT; ++y) {
        for (int x = 0; x < K_WIDTH; ++x) {
            const int shade = static_cast<int>(60 * std::sin(x * 0.01) + 50 * std::cos(y * 0.013));
            const int edge = (x / 240 + y / 180) % 2 * 40;
            const int noise = static_cast<int>(random() % 4);
            for (int channel = 0; channel < 3; ++channel)
                pixels.push_back(static_cast<std::uint8_t>(110 + shade / (channel + 1) + edge + noise));
            if (channels == 4)
                pixels.push_back(static_cast<std::uint8_t>(x < K_WIDTH / 2 ? 255 : y * 255 / K_HEIGHT));
        }
    }
    return pixels;
}

const auto PNG_FILE = engine::PngWriter::write(makePicture(4).data(), K_WIDTH, K_HEIGHT, 4).value();
const auto JPEG_FILE = engine::JpegWriter::write(makePicture(3).data(), K_WIDTH, K_HEIGHT).value();

void Png(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(engine::PngReader::read(PNG_FILE));
}
BENCHMARK(Png)->Unit(benchmark::kMillisecond);

void LibpngAlone(benchmark::State& state) {
    for (auto _ : state) {
        const std::unique_ptr<png_byte[]> pixels(new png_byte[std::size_t{K_WIDTH} * K_HEIGHT * 4]);
        png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        std::FILE* source = fmemopen(const_cast<std::uint8_t*>(PNG_FILE.data()), PNG_FILE.size(), "rb");
        png_init_io(png, source);
        png_read_info(png, info);
        for (int y = 0; y < K_HEIGHT; ++y)
            png_read_row(png, pixels.get() + std::size_t(y) * K_WIDTH * 4, nullptr);
        png_read_end(png, nullptr);
        png_destroy_read_struct(&png, &info, nullptr);
        std::fclose(source);
        benchmark::DoNotOptimize(pixels.get());
    }
}
BENCHMARK(LibpngAlone)->Unit(benchmark::kMillisecond);

void Jpeg(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(engine::JpegReader::read(JPEG_FILE));
}
BENCHMARK(Jpeg)->Unit(benchmark::kMillisecond);

void LibjpegAlone(benchmark::State& state) {
    for (auto _ : state) {
        const std::unique_ptr<JSAMPLE[]> pixels(new JSAMPLE[std::size_t{K_WIDTH} * K_HEIGHT * 3]);
        jpeg_decompress_struct jpeg{};
        jpeg_error_mgr errors{};
        jpeg.err = jpeg_std_error(&errors);
        jpeg_create_decompress(&jpeg);
        jpeg_mem_src(&jpeg, JPEG_FILE.data(), JPEG_FILE.size());
        jpeg_read_header(&jpeg, TRUE);
        jpeg_start_decompress(&jpeg);
        while (jpeg.output_scanline < jpeg.output_height) {
            JSAMPROW row = pixels.get() + std::size_t{jpeg.output_scanline} * K_WIDTH * 3;
            jpeg_read_scanlines(&jpeg, &row, 1);
        }
        jpeg_finish_decompress(&jpeg);
        jpeg_destroy_decompress(&jpeg);
        benchmark::DoNotOptimize(pixels.get());
    }
}
BENCHMARK(LibjpegAlone)->Unit(benchmark::kMillisecond);

/// 1024 x 1024 pixels of 4 bits (argument 4) or 2 bits each.
void Pvrtc(benchmark::State& state) {
    constexpr int SIDE = 1024;
    const bool twoBitMode = state.range(0) == 2;
    std::vector<std::uint8_t> blocks(engine::pvrtcBytes(SIDE, SIDE, twoBitMode));
    std::minstd_rand random(1);
    for (std::uint8_t& byte : blocks)
        byte = static_cast<std::uint8_t>(random() >> 8);
    std::vector<std::uint8_t> pixels(std::size_t{SIDE} * SIDE * 4);
    for (auto _ : state) {
        engine::decompressPvrtc(blocks.data(), SIDE, SIDE, pixels.data(), twoBitMode);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(Pvrtc)->Arg(4)->Arg(2)->Unit(benchmark::kMillisecond);

} // namespace
