#include "app/media/player/PictureConverter.h"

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
    m_scaler = sws_getCachedContext(m_scaler, frame.width, frame.height, static_cast<AVPixelFormat>(frame.format),
                                    width, height, AV_PIX_FMT_RGBA, SWS_BICUBIC, nullptr, nullptr, nullptr);
    const std::shared_ptr<PicturePool::Picture> picture = m_scaler ? m_pool.take(width, height) : nullptr;
    if (!picture)
        return nullptr;
    std::uint8_t* const rows[] = {picture->memory};
    const int rowSizes[] = {4 * width};
    sws_scale(m_scaler, frame.data, frame.linesize, 0, frame.height, rows, rowSizes);
    return picture;
}
