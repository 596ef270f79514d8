#include "app/foundation/LanguageTexts.h"

#include <cstddef>

namespace {

struct Entry {
    int id;
    const char* text;
};

constexpr Entry ENGLISH_TEXTS[] = {
#include "app/foundation/texts/english.inc"
};

constexpr Entry JAPANESE_TEXTS[] = {
#include "app/foundation/texts/japanese.inc"
};

constexpr Entry CHINESE_TEXTS[] = {
#include "app/foundation/texts/chinese.inc"
};

/// Finds an id that stands twice, which the map would hide.
template <std::size_t Count>
constexpr bool isAscending(const Entry (&entries)[Count]) {
    for (std::size_t i = 1; i < Count; ++i)
        if (entries[i - 1].id >= entries[i].id)
            return false;
    return true;
}
static_assert(isAscending(ENGLISH_TEXTS) && isAscending(JAPANESE_TEXTS) && isAscending(CHINESE_TEXTS));

template <std::size_t Count>
std::map<int, std::string> toMap(const Entry (&entries)[Count]) {
    std::map<int, std::string> texts;
    for (const Entry& entry : entries)
        texts.emplace_hint(texts.end(), entry.id, entry.text);
    return texts;
}

} // namespace

std::map<int, std::string> buildEnglishTexts() {
    return toMap(ENGLISH_TEXTS);
}

std::map<int, std::string> buildJapaneseTexts() {
    return toMap(JAPANESE_TEXTS);
}

std::map<int, std::string> buildChineseTexts() {
    return toMap(CHINESE_TEXTS);
}
