#pragma once

#include "engine/renderer/LetterLayout.h"

#include <cstddef>
#include <string>

namespace engine {

class FontAtlas;

/// Breaks a text into lines and places its letters. The atlas must know them all.
class LabelTextFormatter {
public:
    /// Breaks lines at spaces and between Chinese or Japanese characters. A word longer than a line stays whole.
    static void multilineTextWrapByWord(const std::u16string& text, const FontAtlas& font, const TextBox& box,
                                        LetterLayout& layout);
    /// Breaks lines anywhere, or only at newlines when the box has no width.
    static void multilineTextWrapByChar(const std::u16string& text, const FontAtlas& font, const TextBox& box,
                                        LetterLayout& layout);

private:
    /// Where the next letter goes, and how far those before it reach.
    struct Pen {
        float nextX = 0;       // pixels from the line's start
        float letterRight = 0; // right edge of the line's last letter, points, as are those below
        float highestY = 0;    // from the first line's top
        float lowestY = 0;
    };
    using TokenLength = std::size_t (LabelTextFormatter::*)(std::size_t index) const;

    LabelTextFormatter(const std::u16string& text, const FontAtlas& font, const TextBox& box, LetterLayout& layout);

    /// Lays out the text in tokens, which stay on one line each.
    void format(TokenLength tokenLength);
    std::size_t getWordLength(std::size_t index) const;
    std::size_t getCharLength(std::size_t index) const;
    /// False when the line is full: the token then has to be placed on the next one.
    bool placeToken(std::size_t begin, std::size_t end);
    void breakLine();
    void finish();

    const std::u16string& m_text;
    const FontAtlas& m_font;
    const TextBox& m_box;
    LetterLayout& m_layout;
    const std::vector<int> m_kernings; // pixels
    const float m_scale;               // pixels in a point

    Pen m_pen;
    float m_nextY = 0;       // the line's top, pixels, falling
    float m_longestLine = 0; // points
};

} // namespace engine
