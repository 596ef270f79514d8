#pragma once

#include "engine/core/RefPtr.h"

#include <unordered_map>
#include <vector>

namespace engine {

class LabelLetter;
class LetterQuads;
class Node;

/// The letters that a label has handed out as sprites, by their place in the text. They are the label's children, too.
class LabelLetters {
public:
    LabelLetters();
    ~LabelLetters();

    /// The letter takes its quad at once.
    void add(int index, LabelLetter* letter, const LetterQuads& quads);
    /// Null for a letter that wasn't handed out.
    LabelLetter* find(int index) const;
    /// Those whose index the text doesn't reach.
    std::vector<RefPtr<LabelLetter>> findBeyond(int textLength) const;

    /// Takes each letter to where the text has it now.
    void takeQuads(const LetterQuads& quads);
    /// To be called before quads go: from then on the letters write into none.
    void releaseQuads();
    /// The node needn't be a letter.
    void forget(const Node* child);
    void forgetAll();

    template <typename Operation>
    void forEach(Operation operation) const {
        for (const auto& [index, letter] : m_letters)
            operation(*letter);
    }

private:
    static void placeLetter(LabelLetter& letter, int index, const LetterQuads& quads);

    std::unordered_map<int, RefPtr<LabelLetter>> m_letters;
};

} // namespace engine
