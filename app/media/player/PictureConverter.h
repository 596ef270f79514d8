#pragma once

#include "app/media/player/PicturePool.h"

struct AVFrame;
struct SwsContext;

/// Makes RGBA pictures of decoded ones. Used by one thread.
class PictureConverter {
public:
    PictureConverter() = default;
    ~PictureConverter();
    PictureConverter(const PictureConverter&) = delete;
    PictureConverter& operator=(const PictureConverter&) = delete;

    /// In the frame's own size. Null for a format that can't be converted.
    std::shared_ptr<PlayerPicture> convert(const AVFrame& frame);
    std::shared_ptr<PlayerPicture> convert(const AVFrame& frame, int width, int height);

private:
    PicturePool m_pool;
    SwsContext* m_scaler = nullptr; // for frames like the last one
};
