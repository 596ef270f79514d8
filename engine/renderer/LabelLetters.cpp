#include "engine/renderer/LabelLetters.h"

#include "engine/renderer/LabelLetter.h"
#include "engine/renderer/LetterQuads.h"
#include "engine/renderer/TextureAtlas.h"

namespace engine {

LabelLetters::LabelLetters() = default;

LabelLetters::~LabelLetters() {
    releaseQuads();
}

void LabelLetters::add(int index, LabelLetter* letter, const LetterQuads& quads) {
    placeLetter(*letter, index, quads);
    m_letters.emplace(index, letter);
}

LabelLetter* LabelLetters::find(int index) const {
    const auto found = m_letters.find(index);
    return found == m_letters.end() ? nullptr : found->second.get();
}

std::vector<RefPtr<LabelLetter>> LabelLetters::findBeyond(int textLength) const {
    std::vector<RefPtr<LabelLetter>> letters;
    for (const auto& [index, letter] : m_letters)
        if (index >= textLength)
            letters.push_back(letter);
    return letters;
}

void LabelLetters::takeQuads(const LetterQuads& quads) {
    for (const auto& [index, letter] : m_letters)
        placeLetter(*letter, index, quads);
}

void LabelLetters::placeLetter(LabelLetter& letter, int index, const LetterQuads& quads) {
    const LetterQuads::Place place = quads.getPlace(index);
    if (place.index == -1)
        letter.releaseQuad();
    else
        letter.takeQuad(*quads.getPages()[place.page], place.index);
}

void LabelLetters::releaseQuads() {
    forEach([](LabelLetter& letter) { letter.releaseQuad(); });
}

void LabelLetters::forget(const Node* child) {
    std::erase_if(m_letters, [child](const auto& entry) {
        const bool leaves = entry.second.get() == child;
        if (leaves)
            entry.second->releaseQuad();
        return leaves;
    });
}

void LabelLetters::forgetAll() {
    releaseQuads();
    m_letters.clear();
}

} // namespace engine
