#pragma once

#include <string>
#include <string_view>

namespace engine {

/// Padded Base64. Buffers that come out are from malloc and belong to the caller.

/// Gives the length of the text, which ends with a zero; on failure 0 and null.
int base64Encode(const unsigned char* in, unsigned int inLength, char** out);

std::string base64Encode(std::string_view bytes);

/// Gives the number of bytes; on failure 0 and null. Skips characters that aren't Base64 and stops at the first '='.
/// Without a '=', an incomplete last group is dropped.
int base64Decode(const unsigned char* in, unsigned int inLength, unsigned char** out);

/// `out` has room for the text and its ending zero.
void base64EncodeInto(const unsigned char* in, unsigned int inLength, char* out);

/// `out` has room for 3 bytes for each 4 characters begun. Gives 0, or 1 when a '=' follows a lone character.
int base64DecodeInto(const unsigned char* in, unsigned int inLength, unsigned char* out, unsigned int* outLength);

} // namespace engine
