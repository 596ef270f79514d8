#include "engine/platform/NativeTextField.h"

#include "engine/core/StringUtils.h"
#include "engine/platform/SurfaceView.h"

#include <algorithm>
#include <utility>

namespace engine {

namespace {

int countUnits(const std::string& text) {
    std::u16string units;
    StringUtils::utf8ToUtf16(text, units);
    return static_cast<int>(units.size());
}

} // namespace

NativeTextField::~NativeTextField() = default;

void NativeTextField::setText(const std::string& text) {
    if (text != readContent().text) {
        m_contentBeforeChange.reset();
        writeContent({text});
    }
}

void NativeTextField::selectAll() {
    Content content = readContent();
    content.selectionStart = 0;
    content.selectionEnd = -1;
    writeContent(content);
}

void NativeTextField::beginEditing() {
    if (!std::exchange(m_isEditing, true)) {
        SurfaceView::makeCurrentIfAny();
        m_listener.textFieldDidBeginEditing();
    }
}

void NativeTextField::endEditing() {
    if (m_isEditing) {
        finishChange();
        m_isEditing = false;
        SurfaceView::makeCurrentIfAny();
        m_listener.textFieldDidEndEditing(readContent().text);
    }
}

void NativeTextField::announceTab(bool withShift) {
    SurfaceView::makeCurrentIfAny();
    m_listener.textFieldDidPressTab(withShift);
}

void NativeTextField::announceReturn() {
    SurfaceView::makeCurrentIfAny();
    m_listener.textFieldDidPressReturn();
}

void NativeTextField::contentWillChange() {
    if (!m_contentBeforeChange)
        m_contentBeforeChange = readContent();
}

void NativeTextField::finishChange() {
    const auto before = std::exchange(m_contentBeforeChange, std::nullopt);
    if (!before)
        return;
    joinLines();
    const std::string text = readContent().text;
    if (m_maxLength >= 0 && countUnits(text) > m_maxLength) {
        writeContent(*before);
        return;
    }
    SurfaceView::makeCurrentIfAny();
    m_listener.textFieldDidChange(text);
}

/// Whatever was pasted, the field has one line.
void NativeTextField::joinLines() {
    Content content = readContent();
    std::string& text = content.text;
    const auto isBreak = [](char byte) { return byte == '\n' || byte == '\r'; };
    if (std::ranges::none_of(text, isBreak))
        return;
    int character = 0;
    int breaksBeforeStart = 0;
    int breaksBeforeEnd = 0;
    for (const char byte : text) {
        breaksBeforeStart += isBreak(byte) && character < content.selectionStart;
        breaksBeforeEnd += isBreak(byte) && character < content.selectionEnd;
        character += (byte & 0xC0) != 0x80;
    }
    content.selectionStart -= breaksBeforeStart;
    content.selectionEnd -= breaksBeforeEnd;
    std::erase_if(text, isBreak);
    writeContent(content);
}

} // namespace engine
