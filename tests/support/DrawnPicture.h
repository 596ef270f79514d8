#pragma once

#include "engine/core/Color.h"
#include "engine/core/Director.h"
#include "engine/platform/Image.h"
#include "engine/renderer/SpriteFrame.h"
#include "engine/renderer/SpriteFrameCache.h"
#include "engine/renderer/Texture2D.h"
#include "engine/renderer/TextureCache.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

/// Makes a picture of what `colorAt(x, y)` gives for each pixel, with y counted from the top, and puts it into the
/// `SpriteFrameCache`. Widgets load it as a frame of that name.
template <typename ColorAt>
engine::SpriteFrame* addPicture(const std::string& name, int width, int height, ColorAt colorAt) {
    std::vector<engine::Color4B> pixels;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            engine::Color4B color = colorAt(x, y);
            for (std::uint8_t* channel : {&color.r, &color.g, &color.b})
                *channel = static_cast<std::uint8_t>((*channel * color.a + 127) / 255);
            pixels.push_back(color);
        }
    }
    const auto image = engine::makeRef<engine::Image>();
    image->initWithRawData(reinterpret_cast<const unsigned char*>(pixels.data()),
                           static_cast<ssize_t>(pixels.size() * sizeof(engine::Color4B)), width, height, 8, true);
    engine::Texture2D* texture = engine::Director::getInstance()->getTextureCache()->addImage(image, name);
    const engine::Size size(static_cast<float>(width), static_cast<float>(height));
    auto* frame = engine::SpriteFrame::createWithTexture(texture, {engine::Vec2(), size}, false, {}, size);
    engine::SpriteFrameCache::getInstance()->addSpriteFrame(frame, name);
    return frame;
}

inline engine::SpriteFrame* addPicture(const std::string& name, int width, int height, const engine::Color4B& color) {
    return addPicture(name, width, height, [&](int, int) { return color; });
}

/// For the colours of pictures on the screen, which show a little of the pixels next to them.
inline bool looksLike(const engine::Color4B& color, const engine::Color4B& expected) {
    return std::max({std::abs(color.r - expected.r), std::abs(color.g - expected.g), std::abs(color.b - expected.b)}) <
           12;
}
