#pragma once

#include "engine/core/Geometry.h"
#include "engine/renderer/TextAlignment.h"

#include <vector>

namespace engine {

struct LetterDefinition;

/// What a text has to fit into. A side of 0 follows the text.
struct TextBox {
    Size size;
    TextHAlignment hAlignment = TextHAlignment::LEFT;
    TextVAlignment vAlignment = TextVAlignment::TOP;
};

/// Where the lines and letters of a text stand, in points from the text's lower left corner.
struct LetterLayout {
    struct Letter {
        const LetterDefinition* definition = nullptr; // the font atlas's; null where there is nothing to show
        int line = 0;
        float penX = 0; // from the line's start
    };
    struct Line {
        float width = 0;
        Vec2 topLeft;
    };

    std::vector<Letter> letters; // by UTF-16 unit
    std::vector<Line> lines;
    Size size;
    // In a box of fixed height, what stands out of these is cut.
    float top = 0;
    float bottom = 0;
};

} // namespace engine
