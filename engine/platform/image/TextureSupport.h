#pragma once

namespace engine {

/// What the GPU takes as it stands; everything else is decoded in software or refused.
struct TextureSupport {
    bool pvrtc = false;
    bool atitc = false;
    bool bgra8888 = false;
    bool nonPowerOfTwo = false;
};

} // namespace engine
