#include "engine/renderer/LabelTextFormatter.h"

#include "engine/core/Director.h"
#include "engine/core/StringUtils.h"
#include "engine/renderer/FontAtlas.h"
#include "engine/renderer/Label.h"

#include <algorithm>

namespace engine {

void LabelTextFormatter::multilineTextWrapByWord(Label* label) {
    LabelTextFormatter(*label).format(&LabelTextFormatter::getWordLength);
}

void LabelTextFormatter::multilineTextWrapByChar(Label* label) {
    LabelTextFormatter(*label).format(&LabelTextFormatter::getCharLength);
}

LabelTextFormatter::LabelTextFormatter(Label& label)
    : m_label(label),
      m_scale(Director::getInstance()->getContentScaleFactor()) {}

void LabelTextFormatter::format(TokenLength tokenLength) {
    const std::u16string& text = m_label.m_utf16Text;
    m_label.m_lettersInfo.assign(text.size(), {});
    m_label.m_linesWidth.clear();
    for (std::size_t index = 0; index < text.size();) {
        if (text[index] == u'\n') {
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
    const std::u16string& text = m_label.m_utf16Text;
    const auto standsAlone = [](char16_t unit) {
        return StringUtils::isCJKUnicode(unit) || StringUtils::isUnicodeSpace(unit); // newlines are spaces, too
    };
    if (standsAlone(text[index]))
        return 1;
    const auto begin = text.begin() + static_cast<std::ptrdiff_t>(index);
    return static_cast<std::size_t>(std::find_if(begin, text.end(), standsAlone) - begin);
}

bool LabelTextFormatter::placeToken(std::size_t begin, std::size_t end) {
    const std::u16string& text = m_label.m_utf16Text;
    const std::vector<int>& kernings = m_label.m_horizontalKernings;
    const float maxLineWidth = m_pen.nextX > 0 ? m_label.m_labelDimensions.width : 0;

    Pen pen = m_pen;
    for (std::size_t index = begin; index < end; ++index) {
        LetterDefinition letter;
        if (text[index] == u'\r' || !m_label.m_fontAtlas->getLetterDefinitionForChar(text[index], letter))
            continue;
        const float left = (pen.nextX + letter.offsetX) / m_scale;
        const float right = left + letter.width;
        if (maxLineWidth > 0 && right > maxLineWidth)
            return false;
        const float top = (m_nextY - letter.offsetY) / m_scale;
        m_label.m_lettersInfo[index] = {true, left, top, m_lineIndex, -1};

        if (index + 1 < kernings.size())
            pen.nextX += static_cast<float>(kernings[index + 1]);
        pen.nextX += static_cast<float>(letter.xAdvance);
        pen.letterRight = right;
        pen.highestY = std::max(pen.highestY, top);
        pen.lowestY = std::min(pen.lowestY, top - letter.height);
    }
    m_pen = pen;
    m_longestLine = std::max(m_longestLine, pen.letterRight);
    return true;
}

void LabelTextFormatter::breakLine() {
    m_label.m_linesWidth.push_back(m_pen.letterRight);
    m_pen.letterRight = 0;
    m_pen.nextX = 0;
    m_nextY -= m_label.m_commonLineHeight;
    ++m_lineIndex;
}

void LabelTextFormatter::finish() {
    m_label.m_linesWidth.push_back(m_pen.letterRight);
    const float textHeight = m_label.m_commonLineHeight * static_cast<float>(m_label.m_linesWidth.size()) / m_scale;
    m_label.m_textDesiredHeight = textHeight;

    const Size& box = m_label.m_labelDimensions;
    const Size size(box.width > 0 ? box.width : m_longestLine, box.height > 0 ? box.height : textHeight);
    m_label.setContentSize(size);
    m_label.m_tailoredTopY = size.height + m_pen.highestY;
    m_label.m_tailoredBottomY = m_pen.lowestY < -textHeight ? textHeight + m_pen.lowestY : 0;
}

} // namespace engine
