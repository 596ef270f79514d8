#include "engine/renderer/LabelTextFormatter.h"

#include "engine/core/Director.h"
#include "engine/core/StringUtils.h"
#include "engine/renderer/Font.h"
#include "engine/renderer/FontAtlas.h"

#include <algorithm>

namespace engine {

void LabelTextFormatter::multilineTextWrapByWord(const std::u16string& text, const FontAtlas& font, const TextBox& box,
                                                 LetterLayout& layout) {
    LabelTextFormatter(text, font, box, layout).format(&LabelTextFormatter::getWordLength);
}

void LabelTextFormatter::multilineTextWrapByChar(const std::u16string& text, const FontAtlas& font, const TextBox& box,
                                                 LetterLayout& layout) {
    LabelTextFormatter(text, font, box, layout).format(&LabelTextFormatter::getCharLength);
}

LabelTextFormatter::LabelTextFormatter(const std::u16string& text, const FontAtlas& font, const TextBox& box,
                                       LetterLayout& layout)
    : m_text(text),
      m_font(font),
      m_box(box),
      m_layout(layout),
      m_kernings(font.getFont()->getHorizontalKerningForTextUTF16(text)),
      m_scale(Director::getInstance()->getContentScaleFactor()) {}

void LabelTextFormatter::format(TokenLength tokenLength) {
    m_layout.letters.assign(m_text.size(), {});
    m_layout.lines.clear();
    for (std::size_t index = 0; index < m_text.size();) {
        if (m_text[index] == u'\n') {
            breakLine();
            ++index;
            continue;
        }
        const std::size_t end = index + (this->*tokenLength)(index);
        if (!placeToken(index, end)) {
            breakLine();
            placeToken(index, end); // the first token of a line always fits
        }
        index = end;
    }
    finish();
}

std::size_t LabelTextFormatter::getWordLength(std::size_t index) const {
    const auto standsAlone = [](char16_t unit) {
        return StringUtils::isCJKUnicode(unit) || StringUtils::isUnicodeSpace(unit); // newlines are spaces, too
    };
    if (standsAlone(m_text[index]))
        return 1;
    const auto begin = m_text.begin() + static_cast<std::ptrdiff_t>(index);
    return static_cast<std::size_t>(std::find_if(begin, m_text.end(), standsAlone) - begin);
}

std::size_t LabelTextFormatter::getCharLength(std::size_t index) const {
    return m_box.size.width > 0 ? 1 : std::min(m_text.find(u'\n', index), m_text.size()) - index;
}

bool LabelTextFormatter::placeToken(std::size_t begin, std::size_t end) {
    const float maxLineWidth = m_pen.nextX > 0 ? m_box.size.width : 0;
    const int line = static_cast<int>(m_layout.lines.size());
    Pen pen = m_pen;
    for (std::size_t index = begin; index < end; ++index) {
        const LetterDefinition* letter = m_text[index] == u'\r' ? nullptr : m_font.findLetter(m_text[index]);
        if (!letter)
            continue;
        const float right = (pen.nextX + letter->offsetX) / m_scale + letter->width;
        if (maxLineWidth > 0 && right > maxLineWidth)
            return false;
        m_layout.letters[index] = {letter, line, pen.nextX / m_scale};

        if (index + 1 < m_kernings.size())
            pen.nextX += static_cast<float>(m_kernings[index + 1]);
        pen.nextX += static_cast<float>(letter->xAdvance);
        pen.letterRight = std::max(pen.letterRight, right); // a space ends before the letter that overhangs it
        const float top = (m_nextY - letter->offsetY) / m_scale;
        pen.highestY = std::max(pen.highestY, top);
        pen.lowestY = std::min(pen.lowestY, top - letter->height);
    }
    m_pen = pen;
    m_longestLine = std::max(m_longestLine, pen.letterRight);
    return true;
}

void LabelTextFormatter::breakLine() {
    m_layout.lines.push_back({m_pen.letterRight, {0, m_nextY / m_scale}});
    m_pen.letterRight = 0;
    m_pen.nextX = 0;
    m_nextY -= m_font.getLineHeight();
}

void LabelTextFormatter::finish() {
    breakLine();
    const float textHeight = -m_nextY / m_scale;
    const Size& box = m_box.size;
    m_layout.size = Size(box.width > 0 ? box.width : m_longestLine, box.height > 0 ? box.height : textHeight);
    m_layout.top = m_layout.size.height + m_pen.highestY;
    m_layout.bottom = m_pen.lowestY < -textHeight ? textHeight + m_pen.lowestY : 0;

    const float freeLeft = static_cast<float>(m_box.hAlignment) / 2; // share of each line's free room
    const float freeBelow = 1 - static_cast<float>(m_box.vAlignment) / 2;
    const float firstTop = textHeight + (m_layout.size.height - textHeight) * freeBelow;
    for (LetterLayout::Line& line : m_layout.lines)
        line.topLeft += Vec2((m_layout.size.width - line.width) * freeLeft, firstTop);
}

} // namespace engine
