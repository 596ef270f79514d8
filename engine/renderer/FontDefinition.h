#pragma once

#include "engine/core/Color.h"
#include "engine/core/Geometry.h"
#include "engine/renderer/TextAlignment.h"

#include <cstdint>
#include <string>

namespace engine {

/// How a text is drawn with the system's fonts. Sizes are in points for labels and textures, in pixels for `Device`.
struct FontDefinition {
    struct Shadow {
        bool enabled = false;
        Size offset;
        float blur = 0;
        float opacity = 0;
    };
    struct Stroke {
        bool enabled = false;
        Color3B color = Color3B::BLACK;
        std::uint8_t alpha = 255;
        float size = 0;
    };

    std::string fontName;
    int fontSize = 0;
    TextHAlignment alignment = TextHAlignment::CENTER;
    TextVAlignment verticalAlignment = TextVAlignment::TOP;
    Size dimensions; ///< the text's box; a side of 0 follows the text
    Color3B fillColor = Color3B::WHITE;
    std::uint8_t fillAlpha = 255;
    Shadow shadow;
    Stroke stroke;
};

} // namespace engine
