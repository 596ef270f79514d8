#include "app/ui/PictureTexture.h"

#include "engine/renderer/Texture2D.h"

using namespace engine;

bool fillTexture(RefPtr<Texture2D>& texture, std::span<const std::uint8_t> pixels, int width, int height) {
    if (texture && texture->getPixelsWide() == width && texture->getPixelsHigh() == height)
        return texture->updateWithData(pixels.data(), 0, 0, width, height);
    const auto fresh = makeRef<Texture2D>();
    if (!fresh->initWithData(pixels.data(), static_cast<ssize_t>(pixels.size()), PixelFormat::RGBA8888, width, height,
                             {static_cast<float>(width), static_cast<float>(height)}))
        return false;
    texture = fresh;
    return true;
}
