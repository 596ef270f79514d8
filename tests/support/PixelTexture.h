#pragma once

#include "engine/core/Color.h"
#include "engine/core/RefPtr.h"
#include "engine/renderer/Texture2D.h"

#include <vector>

/// A texture of these pixels, row after row from the top, which is drawn without smoothing.
inline engine::RefPtr<engine::Texture2D> makePixelTexture(int width, const std::vector<engine::Color4B>& pixels) {
    const int height = static_cast<int>(pixels.size()) / width;
    auto texture = engine::makeRef<engine::Texture2D>();
    texture->initWithData(pixels.data(), std::ssize(pixels) * 4, engine::PixelFormat::RGBA8888, width, height,
                          engine::Size(static_cast<float>(width), static_cast<float>(height)));
    texture->setAliasFiltering();
    return texture;
}
