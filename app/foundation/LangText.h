#pragma once

#include <string>

/// Names every text of the program. Which texts there are, and how they read, stands in texts.inc alone.
enum class TextId {
#define TEXT(name, english, japanese, chinese) name,
#include "app/foundation/texts.inc"
#undef TEXT
};

/// The text in the user's language; empty where the language has none.
std::string getLangText(TextId id);
