#include "app/net/ipcamera/XmlScanner.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <optional>

namespace {

constexpr auto NOWHERE = std::string_view::npos;

constexpr struct {
    char character;
    std::string_view reference;
} ENTITIES[] = {{'&', "amp"}, {'<', "lt"}, {'>', "gt"}, {'"', "quot"}, {'\'', "apos"}};

std::string_view trimBlanks(std::string_view text) {
    constexpr std::string_view BLANKS = " \t";
    text.remove_prefix(std::min(text.find_first_not_of(BLANKS), text.size()));
    return text.substr(0, text.find_last_not_of(BLANKS) + 1);
}

/// What stands between "<" and ">", without them.
struct Tag {
    explicit Tag(std::string_view text) : text(text), name(text.substr(0, text.find(' '))) {}

    /// An element without content counts as a closing tag: it has nothing to tell.
    bool isClosing() const { return name.find('/') != NOWHERE; }
    std::string_view localName() const {
        const std::size_t colon = name.rfind(':');
        return colon == NOWHERE ? name : name.substr(colon + 1);
    }

    std::string_view text;
    std::string_view name;
};

std::map<std::string, std::string> readAttributes(std::string_view tag) {
    std::map<std::string, std::string> attributes;
    for (std::size_t blank = tag.find(' '); blank != NOWHERE; blank = tag.find(' ')) {
        tag.remove_prefix(blank);
        const std::size_t equals = tag.find('=');
        const std::size_t quote = tag.find('"', equals);
        const std::size_t end = quote == NOWHERE ? NOWHERE : tag.find('"', quote + 1);
        if (equals == NOWHERE || end == NOWHERE)
            break;
        attributes.emplace(trimBlanks(tag.substr(0, equals)), trimBlanks(tag.substr(quote + 1, end - quote - 1)));
        tag.remove_prefix(end);
    }
    return attributes;
}

std::string toUtf8(std::uint32_t code) {
    const auto next = [code](int shift) { return static_cast<char>(0x80 | (code >> shift & 0x3F)); };
    if (code < 0x80)
        return {static_cast<char>(code)};
    if (code < 0x800)
        return {static_cast<char>(0xC0 | code >> 6), next(0)};
    if (code < 0x10000)
        return {static_cast<char>(0xE0 | code >> 12), next(6), next(0)};
    return {static_cast<char>(0xF0 | code >> 18), next(12), next(6), next(0)};
}

/// What stands between "&" and ";".
std::optional<std::string> decodeReference(std::string_view reference) {
    for (const auto& entity : ENTITIES)
        if (entity.reference == reference)
            return std::string(1, entity.character);
    if (!reference.starts_with('#'))
        return std::nullopt;
    const bool isHexadecimal = reference.starts_with("#x");
    reference.remove_prefix(isHexadecimal ? 2 : 1);
    std::uint32_t code = 0;
    const char* const end = reference.data() + reference.size();
    const auto result = std::from_chars(reference.data(), end, code, isHexadecimal ? 16 : 10);
    if (result.ec != std::errc() || result.ptr != end || code == 0 || code > 0x10FFFF)
        return std::nullopt;
    return toUtf8(code);
}

} // namespace

std::list<XmlElement> xmlGetElements(std::string_view text, std::string_view name) {
    std::list<XmlElement> elements;
    std::string_view opening;
    std::size_t contentStart = 0; // none is open
    for (std::size_t start = text.find('<'); start != NOWHERE; start = text.find('<', start)) {
        const std::size_t end = text.find('>', start);
        if (end == NOWHERE)
            break;
        const Tag tag(text.substr(start + 1, end - start - 1));
        if (tag.localName() == name && !tag.isClosing()) {
            opening = tag.text;
            contentStart = end + 1;
        } else if (tag.localName() == name && contentStart > 0) {
            const std::string_view content = text.substr(contentStart, start - contentStart);
            const bool hasChildren = content.find('<') != NOWHERE;
            elements.push_back({.name = std::string(name),
                                .text = hasChildren ? std::string() : std::string(trimBlanks(content)),
                                .attributes = readAttributes(opening)});
            contentStart = 0;
        }
        start = end;
    }
    return elements;
}

std::string decodeXml(std::string_view text) {
    constexpr std::size_t LONGEST_REFERENCE = 12;
    std::string result;
    while (!text.empty()) {
        const std::size_t plain = std::min(text.find('&'), text.size());
        result += text.substr(0, plain);
        text.remove_prefix(plain);
        const std::size_t end = text.substr(0, LONGEST_REFERENCE).find(';');
        const auto character = end == NOWHERE ? std::nullopt : decodeReference(text.substr(1, end - 1));
        result += character ? *character : std::string(text.substr(0, 1));
        text.remove_prefix(character ? end + 1 : std::min<std::size_t>(text.size(), 1));
    }
    return result;
}

std::string encodeXml(std::string_view text) {
    std::string result;
    for (const char character : text) {
        const auto* entity = std::find_if(std::begin(ENTITIES), std::end(ENTITIES),
                                          [character](const auto& each) { return each.character == character; });
        if (entity == std::end(ENTITIES))
            result += character;
        else
            result.append("&").append(entity->reference).append(";");
    }
    return result;
}
