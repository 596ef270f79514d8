#include "app/media/capture/source/TestPicture.h"

#include "app/media/player/MediaPointers.h"

#include <algorithm>

namespace {

using Clock = std::chrono::steady_clock;

struct Colour {
    std::uint8_t luma;
    std::uint8_t blue;
    std::uint8_t red;
};

/// White, yellow, cyan, green, magenta, red, blue
constexpr Colour BARS[] = {{180, 128, 128}, {162, 44, 142}, {131, 156, 44}, {112, 72, 58},
                           {84, 184, 198},  {65, 100, 212}, {35, 212, 114}};
constexpr int BAR_COUNT = std::size(BARS);
constexpr std::uint8_t DARK = 40;
constexpr std::uint8_t BRIGHT = 220;

/// Where the grey strip begins.
int getStripTop(const AVFrame& picture) {
    return picture.height * 3 / 4;
}

void drawBars(AVFrame& picture) {
    const int top = getStripTop(picture);
    for (int y = 0; y < picture.height; ++y) {
        std::uint8_t* const luma = picture.data[0] + y * picture.linesize[0];
        std::uint8_t* const chroma = picture.data[1] + y / 2 * picture.linesize[1];
        for (int x = 0; x < picture.width; ++x) {
            const Colour colour = y < top ? BARS[x / 2 * 2 * BAR_COUNT / picture.width] : Colour{DARK, 128, 128};
            luma[x] = colour.luma;
            chroma[x / 2 * 2] = colour.blue;
            chroma[x / 2 * 2 + 1] = colour.red;
        }
    }
}

/// Crosses the strip once in four seconds.
void drawMark(AVFrame& picture) {
    constexpr int CROSSING = 4'000;
    const int width = picture.width / 16;
    const int left = static_cast<int>(picture.pts % CROSSING * (picture.width - width) / CROSSING);
    for (int y = getStripTop(picture); y < picture.height; ++y) {
        std::uint8_t* const row = picture.data[0] + y * picture.linesize[0];
        std::fill_n(row, picture.width, DARK);
        std::fill_n(row + left, width, BRIGHT);
    }
}

} // namespace

void TestPicture::start(const Format& format, const Receiver& receive) {
    m_thread.start([format, receive](const CaptureThread::Pause& pause) {
        const FramePointer picture(av_frame_alloc());
        picture->format = AV_PIX_FMT_NV12;
        picture->width = format.width;
        picture->height = format.height;
        if (av_frame_get_buffer(picture.get(), 0) < 0)
            return;
        drawBars(*picture);

        const auto interval = std::chrono::duration_cast<Clock::duration>(std::chrono::seconds(1)) / format.frameRate;
        Clock::time_point next = Clock::now();
        // Who still needs the last one keeps it, and the next is drawn on a copy.
        while (pause(next) && av_frame_make_writable(picture.get()) >= 0) {
            picture->pts = std::chrono::duration_cast<std::chrono::milliseconds>(next.time_since_epoch()).count();
            drawMark(*picture);
            receive(*picture);
            next = std::max(next + interval, Clock::now());
        }
    });
}
