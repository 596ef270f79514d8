#pragma once

#include <cstddef>

namespace engine {

class Label;

/// Breaks a label's text into lines and places its letters, each relative to the start of its line.
class LabelTextFormatter {
public:
    /// Breaks lines at spaces and between Chinese or Japanese characters. A word longer than a line stays whole.
    static void multilineTextWrapByWord(Label* label);
    /// Breaks lines anywhere, or only at newlines when the label has no maximum width.
    static void multilineTextWrapByChar(Label* label);

private:
    /// Where the next letter goes, and how far those before it reach.
    struct Pen {
        float nextX = 0;       // pixels from the line's start
        float letterRight = 0; // right edge of the line's last letter, points, as are those below
        float highestY = 0;
        float lowestY = 0;
    };
    using TokenLength = std::size_t (LabelTextFormatter::*)(std::size_t index) const;

    explicit LabelTextFormatter(Label& label);

    /// Lays out the text in tokens, which stay on one line each.
    void format(TokenLength tokenLength);
    std::size_t getWordLength(std::size_t index) const;
    std::size_t getCharLength(std::size_t) const { return 1; }
    /// False when the line is full: the token then has to be placed on the next one.
    bool placeToken(std::size_t begin, std::size_t end);
    void breakLine();
    void finish();

    Label& m_label;
    const float m_scale; // pixels in a point
    Pen m_pen;
    float m_nextY = 0; // the line's top, pixels, falling
    int m_lineIndex = 0;
    float m_longestLine = 0; // points
};

} // namespace engine
