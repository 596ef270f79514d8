#include "engine/platform/headless/HeadlessTextField.h"

#include "engine/platform/headless/HeadlessSurfaceView.h"

#include <algorithm>
#include <utility>

namespace engine {

namespace {

bool beginsCharacter(char byte) {
    return (byte & 0xC0) != 0x80;
}

std::size_t findCharacter(const std::string& text, int index) {
    for (std::size_t position = 0; position < text.size(); ++position)
        if (beginsCharacter(text[position]) && index-- == 0)
            return position;
    return text.size();
}

} // namespace

HeadlessTextField::HeadlessTextField(Listener& listener, std::shared_ptr<HeadlessViews> views)
    : NativeTextField(listener),
      m_views(std::move(views)) {}

HeadlessTextField::~HeadlessTextField() {
    if (m_views->editedField == this) {
        m_views->editedField = nullptr;
        updateKeyboard();
    }
}

void HeadlessTextField::open() {
    HeadlessTextField* previous = std::exchange(m_views->editedField, this);
    if (previous == this)
        return;
    if (previous)
        previous->endEditing();
    select(-1, -1);
    beginEditing();
    updateKeyboard();
}

void HeadlessTextField::close() {
    if (m_views->editedField == this) {
        m_views->editedField = nullptr;
        endEditing();
        updateKeyboard();
    }
}

void HeadlessTextField::updateKeyboard() {
    if (m_views->surface)
        m_views->surface->setKeyboardShown(m_views->editedField != nullptr);
}

void HeadlessTextField::select(int start, int end) {
    m_content.selectionStart = start;
    m_content.selectionEnd = end;
}

void HeadlessTextField::type(const std::string& text) {
    contentWillChange();
    const std::size_t start = findCharacter(m_content.text, m_content.selectionStart);
    const std::size_t end = findCharacter(m_content.text, m_content.selectionEnd);
    m_content.text.replace(start, end - start, text);
    const auto textStart = m_content.text.begin();
    const auto caret = static_cast<int>(std::count_if(textStart, textStart + start + text.size(), beginsCharacter));
    select(caret, caret);
    finishChange();
}

} // namespace engine
