#include "app/media/player/PictureConverter.h"

#include <algorithm>

extern "C" {
#include <libavutil/frame.h>
#include <libswscale/swscale.h>
}

PictureConverter::~PictureConverter() {
    sws_freeContext(m_scaler);
}

std::shared_ptr<PlayerPicture> PictureConverter::convert(const AVFrame& frame) {
    return convert(frame, frame.width, frame.height);
}

std::shared_ptr<PlayerPicture> PictureConverter::convert(const AVFrame& frame, int width, int height) {
    return convert(frame, 1, width, height);
}

std::shared_ptr<PlayerPicture> PictureConverter::convertRows(const AVFrame& frame, int shownRows) {
    // A screen that shrinks a picture mixes two neighbouring rows and leaves out the others: with half as many rows
    // again as it shows, it looks the same. Real scaling would take longer than converting all of them.
    const int step = shownRows > 0 ? std::max(2 * frame.height / (3 * shownRows), 1) : 1;
    return convert(frame, step, frame.width, frame.height / step);
}

std::shared_ptr<PlayerPicture> PictureConverter::convert(const AVFrame& frame, int step, int width, int height) {
    const int rowCount = frame.height / step;
    m_scaler = sws_getCachedContext(m_scaler, frame.width, rowCount, static_cast<AVPixelFormat>(frame.format), width,
                                    height, AV_PIX_FMT_RGBA, SWS_BICUBIC, nullptr, nullptr, nullptr);
    const std::shared_ptr<PicturePool::Picture> picture = m_scaler ? m_pool.take(width, height) : nullptr;
    if (!picture)
        return nullptr;
    std::uint8_t* const rows[] = {picture->memory};
    const int rowSizes[] = {4 * width};
    int sourceSizes[AV_NUM_DATA_POINTERS];
    std::ranges::transform(frame.linesize, sourceSizes, [step](int size) { return size * step; });
    sws_scale(m_scaler, frame.data, sourceSizes, 0, rowCount, rows, rowSizes);
    picture->shape = static_cast<float>(frame.height) / static_cast<float>(frame.width);
    return picture;
}
