#pragma once

#include <string>
#include <string_view>
#include <vector>

// Texts are byte strings and may hold zero bytes. Every function may be called from any thread.

/// Keeps empty parts: "a,,b," gives "a", "", "b" and "". An empty separator gives the whole text as one part.
std::vector<std::string> splitString(const std::string& text, const std::string& separator);
std::vector<std::string> splitByChar(const std::string& text, const std::string& separator);

/// Removes blanks at both ends; tabs and line breaks stay.
std::string trimSpaces(std::string text);

/// Replaces until no occurrence is left, so those that a replacement forms with its surroundings go too.
/// A replacement that holds the pattern itself is put in once for each occurrence.
std::string replaceAll(const std::string& text, const std::string& pattern, const std::string& replacement);

/// ASCII letters only.
std::string toLower(std::string text);
/// Compares ASCII letters without case.
bool findIgnoreCase(const std::string& text, const std::string& pattern);

/// Moves `text` behind the next `mark`; `skipped` receives what lay before. False when there is none.
bool skipPast(std::string_view& text, std::string_view mark, std::string* skipped = nullptr);

/// The text before the last '.', empty without one: the network prefix of an IPv4 address.
std::string stripLastDotPart(const std::string& text);

/// With a width of 2, fills up with a zero; any other width prints plainly.
std::string intToString(int value, int width);
std::string uintToString(unsigned value, int width);

/// Two decimals with a precision of 2, else six. The decimal sign is '.' in every locale.
std::string floatToString(int precision, float value);

std::string int32ToString(int value);
std::string int64ToString(long long value);

/// "07" for 7; negative values are printed plainly.
std::string zeroPad2(int value);

/// 0 for a text that begins with no number.
int textToInt(const std::string& text);

/// Lower-case digits.
std::string bytesToHex(const std::string& bytes);

/// Empty when any character is no hex digit. A single last digit makes a byte of its own.
std::string hexToBytes(const std::string& hex);

/// For web addresses: all but letters, digits, "-_.~" and the characters of `kept` becomes %XX.
std::string percentEncode(const std::string& text, const std::string& kept = "");

/// The four-byte length field of the wire formats.
std::string int32ToBigEndian(int value);

/// Knows 10.*, 172.16.* and 192.168.* only, and compares the parts as texts.
bool isPrivateIPv4(const std::string& address);
