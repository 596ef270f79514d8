#pragma once

#include "engine/core/RefPtr.h"

#include <cstdint>
#include <span>

namespace engine {
class Texture2D;
}

/// Puts a moving picture's next RGBA pixels into its texture, which is made anew only when the size changes. False when
/// that fails. Main thread only.
bool fillTexture(engine::RefPtr<engine::Texture2D>& texture, std::span<const std::uint8_t> pixels, int width,
                 int height);
