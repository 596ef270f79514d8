#pragma once

#include <cstddef>

namespace engine {

class Label;
struct LetterDefinition;

/// Breaks a label's text into lines and places its letters, each relative to the start of its line.
class LabelTextFormatter {
public:
    /// Breaks lines at spaces and between Chinese or Japanese characters. A word longer than a line stays whole.
    static void multilineTextWrapByWord(Label* label);
    /// Breaks lines anywhere, or only at newlines when the label has no maximum width.
    static void multilineTextWrapByChar(Label* label);

private:
    /// Where the next letter goes, and how far those before reach.
    struct Pen {
        float nextX = 0;       // pixels from the line's start
        float letterRight = 0; // right edge of the line's last letter, points, as are those below
        float highestY = 0;
        float lowestY = 0;
    };

    explicit LabelTextFormatter(Label& label);

    void wrapByWord();
    void wrapByChar();
    /// The units from `index` on that stay on one line.
    std::size_t getTokenLength(std::size_t index) const;
    /// False when the line is full; the letters have to be placed again on the next one then.
    bool placeToken(std::size_t index, std::size_t length);
    bool overflows(float lineX, const Pen& pen, const LetterDefinition& definition) const;
    void placeLetter(std::size_t index, const LetterDefinition& definition, Pen& pen);
    void breakLine();
    void finish();

    Label& m_label;
    const float m_scale; // pixels in a point
    Pen m_pen;
    float m_nextY = 0; // the line's top, pixels, downwards negative
    int m_lineIndex = 0;
    float m_longestLine = 0; // points
};

} // namespace engine
