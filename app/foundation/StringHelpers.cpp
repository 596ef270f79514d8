#include "app/foundation/StringHelpers.h"

#include <algorithm>
#include <charconv>
#include <cstdio>

namespace {

template <typename Integer>
std::string formatNumber(const char* format, Integer value) {
    char buffer[24];
    return std::string(buffer, std::snprintf(buffer, sizeof buffer, format, value));
}

char toLowerAscii(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}

int hexDigitValue(char c) {
    if (c >= '0' && c <= '9')
        return c - '0';
    const char lower = toLowerAscii(c);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

} // namespace

std::vector<std::string> splitString(const std::string& text, const std::string& separator) {
    std::vector<std::string> parts;
    std::size_t start = 0;
    if (!separator.empty())
        for (std::size_t end; (end = text.find(separator, start)) != std::string::npos; start = end + separator.size())
            parts.push_back(text.substr(start, end - start));
    parts.push_back(text.substr(start));
    return parts;
}

std::vector<std::string> splitByChar(const std::string& text, const std::string& separator) {
    return splitString(text, separator);
}

std::string trimSpaces(std::string text) {
    text.erase(0, text.find_first_not_of(' '));
    text.erase(text.find_last_not_of(' ') + 1);
    return text;
}

std::string replaceAll(const std::string& text, const std::string& pattern, const std::string& replacement) {
    std::string result = text;
    if (pattern.empty())
        return result;
    // Starting over behind a replacement that holds the pattern is what lets this end.
    const bool rescan = replacement.find(pattern) == std::string::npos;
    for (std::size_t at = 0; (at = result.find(pattern, at)) != std::string::npos;) {
        result.replace(at, pattern.size(), replacement);
        if (!rescan)
            at += replacement.size();
        else // A new occurrence can begin at most this far in front of the replacement.
            at -= std::min(at, pattern.size() - 1);
    }
    return result;
}

std::string toLower(std::string text) {
    std::transform(text.begin(), text.end(), text.begin(), toLowerAscii);
    return text;
}

bool findIgnoreCase(const std::string& text, const std::string& pattern) {
    const auto sameLetter = [](char a, char b) { return toLowerAscii(a) == toLowerAscii(b); };
    return pattern.empty() ||
           std::search(text.begin(), text.end(), pattern.begin(), pattern.end(), sameLetter) != text.end();
}

bool skipPast(std::string_view& text, std::string_view mark, std::string* skipped) {
    const std::size_t position = text.find(mark);
    if (position == std::string_view::npos)
        return false;
    if (skipped)
        *skipped = text.substr(0, position);
    text.remove_prefix(position + mark.size());
    return true;
}

std::string stripLastDotPart(const std::string& text) {
    const std::size_t dot = text.rfind('.');
    return dot == std::string::npos ? std::string() : text.substr(0, dot);
}

std::string intToString(int value, int width) {
    return formatNumber(width == 2 ? "%02d" : "%d", value);
}

std::string uintToString(unsigned value, int width) {
    return formatNumber(width == 2 ? "%02u" : "%u", value);
}

std::string floatToString(int precision, float value) {
    char buffer[64]; // The largest float has 39 digits before the point.
    const auto end = std::to_chars(buffer, buffer + sizeof buffer, static_cast<double>(value), std::chars_format::fixed,
                                   precision == 2 ? 2 : 6);
    return std::string(buffer, end.ptr);
}

std::string int32ToString(int value) {
    return std::to_string(value);
}

std::string int64ToString(long long value) {
    return std::to_string(value);
}

std::string zeroPad2(int value) {
    return value >= 0 && value <= 9 ? std::string{'0', static_cast<char>('0' + value)} : std::to_string(value);
}

int textToInt(const std::string& text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

std::string bytesToHex(const std::string& bytes) {
    constexpr char DIGITS[] = "0123456789abcdef";
    std::string hex;
    hex.reserve(bytes.size() * 2);
    for (const unsigned char byte : bytes) {
        hex += DIGITS[byte >> 4];
        hex += DIGITS[byte & 15];
    }
    return hex;
}

std::string hexToBytes(const std::string& hex) {
    std::string bytes;
    bytes.reserve((hex.size() + 1) / 2);
    for (std::size_t i = 0; i < hex.size(); ++i) {
        const int digit = hexDigitValue(hex[i]);
        if (digit < 0)
            return {};
        if (i % 2 == 0)
            bytes += static_cast<char>(digit);
        else
            bytes.back() = static_cast<char>(bytes.back() << 4 | digit);
    }
    return bytes;
}

std::string percentEncode(const std::string& text, const std::string& kept) {
    constexpr char DIGITS[] = "0123456789ABCDEF";
    const std::string plain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_.~" + kept;
    std::string encoded;
    for (const char letter : text) {
        const auto byte = static_cast<unsigned char>(letter);
        if (plain.find(letter) != std::string::npos)
            encoded += letter;
        else
            encoded += {'%', DIGITS[byte / 16], DIGITS[byte % 16]};
    }
    return encoded;
}

std::string int32ToBigEndian(int value) {
    const auto bits = static_cast<unsigned>(value);
    return {static_cast<char>(bits >> 24), static_cast<char>(bits >> 16), static_cast<char>(bits >> 8),
            static_cast<char>(bits)};
}

bool isPrivateIPv4(const std::string& address) {
    const std::vector<std::string> parts = splitString(address, ".");
    if (parts.size() != 4)
        return false;
    return parts[0] == "10" || (parts[0] == "172" && parts[1] == "16") || (parts[0] == "192" && parts[1] == "168");
}
