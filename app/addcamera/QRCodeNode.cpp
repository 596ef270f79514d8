#include "app/addcamera/QRCodeNode.h"

#include "app/foundation/QRCodeImage.h"
#include "engine/platform/Image.h"
#include "engine/renderer/Sprite.h"
#include "engine/renderer/Texture2D.h"

using namespace engine;

Sprite* createQRCodeNode(const std::string& text, int scale, int version, bool caseSensitive) {
    const QRCodeImage code = createQRCodeImage(text, scale, version, caseSensitive);
    if (code.width == 0)
        return nullptr;
    const auto image = makeRef<Image>();
    const auto texture = makeRef<Texture2D>();
    const auto* pixels = reinterpret_cast<const unsigned char*>(code.pixels.data());
    if (!image->initWithRawData(pixels, static_cast<ssize_t>(code.pixels.size()), code.width, code.height,
                                QRCodeImage::BYTES_PER_PIXEL, true) ||
        !texture->initWithImage(image))
        return nullptr;
    return Sprite::createWithTexture(texture);
}
