#include "engine/core/StringUtils.h"

#include "engine/core/Utf8.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>

namespace engine::StringUtils {

namespace {

constexpr int MAXIMUM_FORMATTED_LENGTH = 102399;

bool isBetween(char16_t unit, char16_t first, char16_t last) {
    return first <= unit && unit <= last;
}

} // namespace

std::string format(const char* format, ...) {
    char buffer[256];
    std::va_list arguments;
    va_start(arguments, format);
    std::va_list again;
    va_copy(again, arguments);

    std::string text;
    const int length = std::min(std::vsnprintf(buffer, sizeof buffer, format, arguments), MAXIMUM_FORMATTED_LENGTH);
    if (length >= static_cast<int>(sizeof buffer)) {
        text.resize(length);
        std::vsnprintf(text.data(), text.size() + 1, format, again);
    } else if (length > 0) {
        text.assign(buffer, length);
    }

    va_end(again);
    va_end(arguments);
    return text;
}

bool isUnicodeSpace(char16_t unit) {
    return isBetween(unit, 0x0009, 0x000D) || unit == 0x0020 || unit == 0x0085 || unit == 0x00A0 || unit == 0x1680 ||
           isBetween(unit, 0x2000, 0x200A) || unit == 0x2028 || unit == 0x2029 || unit == 0x202F || unit == 0x205F ||
           unit == 0x3000;
}

bool isCJKUnicode(char16_t unit) {
    return isBetween(unit, 0x2E80, 0x2FDF) || isBetween(unit, 0x2FF0, 0x9FBF) || isBetween(unit, 0xAC00, 0xD7AF) ||
           isBetween(unit, 0xF900, 0xFAFF) || isBetween(unit, 0xFE30, 0xFE4F);
}

bool utf8ToUtf16(const std::string& utf8, std::u16string& result) {
    std::u16string units(utf8.size(), u'\0'); // never fewer than needed: each byte gives at most one unit
    const auto* source = reinterpret_cast<const unsigned char*>(utf8.data());
    char16_t* target = units.data();
    if (convertUtf8ToUtf16(&source, source + utf8.size(), &target, target + units.size()) != RESULT_OK)
        return false;
    units.resize(target - units.data());
    units.resize(std::min(units.find(u'\0'), units.size()));
    result = std::move(units);
    return true;
}

} // namespace engine::StringUtils
