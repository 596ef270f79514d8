#pragma once

#include <string>

namespace engine {

enum ConversionResult {
    RESULT_OK = 0,
    RESULT_SOURCE_CUT = 1,  ///< the text ends within a character
    RESULT_TARGET_FULL = 2, ///< no room for the next character
    RESULT_ILLEGAL = 3,     ///< the text isn't well-formed UTF-8
};

/// Whether the bytes are one well-formed character; `length` is what the first byte announces.
bool isLegalUtf8(const unsigned char* character, int length);

/// Moves the cursor to the end of the text, or to the first character that is cut or ill-formed.
bool isLegalUtf8Text(const unsigned char** source, const unsigned char* sourceEnd);

/// Both converters move the cursors past what they converted and stop in front of what they can't.
ConversionResult convertUtf8ToUtf16(const unsigned char** source, const unsigned char* sourceEnd, char16_t** target,
                                    char16_t* targetEnd);
ConversionResult convertUtf8ToUtf32(const unsigned char** source, const unsigned char* sourceEnd, char32_t** target,
                                    char32_t* targetEnd);

/// Converts to units of 1, 2 or 4 bytes; another width converts nothing. `*target` must have room for as many units as
/// the text has bytes, and moves past what was written. On failure `*errorPosition` is where the conversion stopped.
bool convertUtf8ToWide(int unitWidth, const std::string& text, char** target, const unsigned char** errorPosition);

} // namespace engine
