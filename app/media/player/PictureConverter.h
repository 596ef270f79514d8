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
    /// In the frame's own width, but with no more rows than a screen needs that shows them in `shownRows`; all for 0.
    std::shared_ptr<PlayerPicture> convertRows(const AVFrame& frame, int shownRows);

private:
    /// Takes one row in `step`.
    std::shared_ptr<PlayerPicture> convert(const AVFrame& frame, int step, int width, int height);

    PicturePool m_pool;
    SwsContext* m_scaler = nullptr; // for frames like the last one
};
