#include "engine/core/Utf8.h"

#include <algorithm>
#include <type_traits>

namespace engine {

namespace {

int sequenceLength(unsigned char lead) {
    if (lead < 0xC0)
        return 1;
    if (lead < 0xE0)
        return 2;
    if (lead < 0xF0)
        return 3;
    if (lead < 0xF8)
        return 4;
    return lead < 0xFC ? 5 : 6; // never legal, but such a sequence can still be cut
}

/// The character must be legal.
char32_t decode(const unsigned char* character, int length) {
    constexpr unsigned char LEAD_BITS[] = {0, 0x7F, 0x1F, 0x0F, 0x07};
    char32_t code = character[0] & LEAD_BITS[length];
    for (int i = 1; i < length; ++i)
        code = code << 6 | (character[i] & 0x3F);
    return code;
}

template <typename Unit>
ConversionResult convert(const unsigned char** source, const unsigned char* sourceEnd, Unit** target, Unit* targetEnd) {
    while (*source < sourceEnd) {
        const int length = sequenceLength(**source);
        if (length > sourceEnd - *source)
            return RESULT_SOURCE_CUT;
        if (!isLegalUtf8(*source, length))
            return RESULT_ILLEGAL;
        const char32_t code = decode(*source, length);
        const bool isPair = std::is_same_v<Unit, char16_t> && code > 0xFFFF;
        if (targetEnd - *target < (isPair ? 2 : 1))
            return RESULT_TARGET_FULL;
        if (isPair) {
            *(*target)++ = static_cast<Unit>(0xD800 + ((code - 0x10000) >> 10));
            *(*target)++ = static_cast<Unit>(0xDC00 + ((code - 0x10000) & 0x3FF));
        } else {
            *(*target)++ = static_cast<Unit>(code);
        }
        *source += length;
    }
    return RESULT_OK;
}

template <typename Unit>
bool convertWhole(const std::string& text, char** target, const unsigned char** errorPosition) {
    const auto* source = reinterpret_cast<const unsigned char*>(text.data());
    auto* units = reinterpret_cast<Unit*>(*target);
    if (convert(&source, source + text.size(), &units, units + text.size()) != RESULT_OK) {
        *errorPosition = source;
        return false;
    }
    *target = reinterpret_cast<char*>(units);
    return true;
}

} // namespace

bool isLegalUtf8(const unsigned char* character, int length) {
    const unsigned char lead = character[0];
    if (length < 1 || length > 4 || (lead >= 0x80 && lead < 0xC2) || lead > 0xF4)
        return false;
    const auto isTrail = [](unsigned char byte) { return (byte & 0xC0) == 0x80; };
    if (!std::all_of(character + 1, character + length, isTrail))
        return false;
    if (length == 1)
        return true;
    // No overlong forms, no surrogates, nothing above U+10FFFF.
    const unsigned char second = character[1];
    switch (lead) {
    case 0xE0:
        return second >= 0xA0;
    case 0xED:
        return second <= 0x9F;
    case 0xF0:
        return second >= 0x90;
    case 0xF4:
        return second <= 0x8F;
    default:
        return true;
    }
}

bool isLegalUtf8Text(const unsigned char** source, const unsigned char* sourceEnd) {
    while (*source < sourceEnd) {
        const int length = sequenceLength(**source);
        if (length > sourceEnd - *source || !isLegalUtf8(*source, length))
            return false;
        *source += length;
    }
    return true;
}

ConversionResult convertUtf8ToUtf16(const unsigned char** source, const unsigned char* sourceEnd, char16_t** target,
                                    char16_t* targetEnd) {
    return convert(source, sourceEnd, target, targetEnd);
}

ConversionResult convertUtf8ToUtf32(const unsigned char** source, const unsigned char* sourceEnd, char32_t** target,
                                    char32_t* targetEnd) {
    return convert(source, sourceEnd, target, targetEnd);
}

bool convertUtf8ToWide(int unitWidth, const std::string& text, char** target, const unsigned char** errorPosition) {
    switch (unitWidth) {
    case 1: {
        const auto* source = reinterpret_cast<const unsigned char*>(text.data());
        if (!isLegalUtf8Text(&source, source + text.size())) {
            *errorPosition = source;
            return false;
        }
        *target = std::copy(text.begin(), text.end(), *target);
        return true;
    }
    case 2:
        return convertWhole<char16_t>(text, target, errorPosition);
    case 4:
        return convertWhole<char32_t>(text, target, errorPosition);
    default:
        return true;
    }
}

} // namespace engine
