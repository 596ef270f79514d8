#pragma once

#include <string>

namespace engine::StringUtils {

/// Formats like printf. Longer texts are cut after 102399 bytes.
std::string format(const char* format, ...) __attribute__((format(printf, 1, 2)));

bool isUnicodeSpace(char16_t unit);
/// Characters between which a line may break without a space.
bool isCJKUnicode(char16_t unit);

/// Refuses text that isn't well formed and then leaves the result as it was. Text ends at a zero character.
bool utf8ToUtf16(const std::string& utf8, std::u16string& result);

} // namespace engine::StringUtils
