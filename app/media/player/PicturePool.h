#pragma once

#include "app/media/player/Player.h"

#include <memory>

/// Memory for decoded pictures, which is used again once nobody looks at a picture any more. Any thread.
class PicturePool {
public:
    struct Picture : PlayerPicture {
        std::uint8_t* memory = nullptr; // that of `pixels`
    };

    PicturePool();

    /// Null when there is no memory left.
    std::shared_ptr<Picture> take(int width, int height);

private:
    struct Shelf;

    std::shared_ptr<Shelf> m_shelf; // pictures outlive the pool
};
