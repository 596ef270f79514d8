#include "engine/renderer/BMFontConfiguration.h"

#include "engine/core/Data.h"
#include "engine/platform/FileUtils.h"

#include <charconv>
#include <cmath>
#include <type_traits>

namespace engine {

namespace {

/// Reads the numbers of a line, each after its key, in the order of the keys.
class LineReader {
public:
    explicit LineReader(std::string_view line) : m_rest(line) {}

    template <typename Number>
    LineReader& read(std::string_view key, Number& number) {
        const std::size_t found = m_rest.find(key);
        if (found == std::string_view::npos) {
            m_complete = false;
            return *this;
        }
        m_rest.remove_prefix(found + key.size());
        m_rest.remove_prefix(std::min(m_rest.find_first_not_of(' '), m_rest.size()));
        const auto result = std::from_chars(m_rest.data(), m_rest.data() + m_rest.size(), number);
        m_complete = m_complete && result.ec == std::errc();
        if constexpr (std::is_floating_point_v<Number>)
            m_complete = m_complete && std::isfinite(number);
        return *this;
    }

    /// Whether every key was there with a number of its kind.
    bool isComplete() const { return m_complete; }

private:
    std::string_view m_rest;
    bool m_complete = true;
};

/// Little-endian; the caller has checked the size.
template <typename Integer>
Integer readInteger(std::string_view bytes, std::size_t offset) {
    std::uint32_t value = 0;
    for (std::size_t i = 0; i < sizeof(Integer); ++i)
        value |= static_cast<std::uint32_t>(static_cast<unsigned char>(bytes[offset + i])) << (8 * i);
    return static_cast<Integer>(value);
}

std::string resolvePageName(std::string_view name, const std::string& fntFile) {
    return FileUtils::getInstance()->resolvePathRelativeTo(std::string(name), fntFile);
}

} // namespace

RefPtr<BMFontConfiguration> BMFontConfiguration::create(const std::string& fntFile) {
    const Data data = FileUtils::getInstance()->readDataFile(fntFile);
    return parse({reinterpret_cast<const char*>(data.getBytes()), static_cast<std::size_t>(data.getSize())}, fntFile);
}

RefPtr<BMFontConfiguration> BMFontConfiguration::parse(std::string_view bytes, const std::string& fntFile) {
    if (bytes.empty() || bytes[0] == '\0')
        return nullptr;
    auto configuration = makeRef<BMFontConfiguration>();
    if (!bytes.starts_with("BMF"))
        configuration->parseText(bytes, fntFile);
    else if (!configuration->parseBinary(bytes, fntFile))
        return nullptr;
    return configuration;
}

bool BMFontConfiguration::parseBinary(std::string_view bytes, const std::string& fntFile) {
    constexpr std::size_t FILE_HEADER_SIZE = 4; // "BMF" and a version
    constexpr std::size_t BLOCK_HEADER_SIZE = 5;
    if (bytes.size() < FILE_HEADER_SIZE)
        return false;
    bytes.remove_prefix(FILE_HEADER_SIZE);
    while (!bytes.empty()) {
        if (bytes.size() < BLOCK_HEADER_SIZE)
            return false;
        const int id = bytes[0];
        const auto size = readInteger<std::uint32_t>(bytes, 1);
        bytes.remove_prefix(BLOCK_HEADER_SIZE);
        if (size > bytes.size() || !parseBlock(id, bytes.substr(0, size), fntFile))
            return false;
        bytes.remove_prefix(size);
    }
    return true;
}

bool BMFontConfiguration::parseBlock(int id, std::string_view block, const std::string& fntFile) {
    enum BlockId { INFO = 1, COMMON, PAGES, CHARACTERS, KERNING_PAIRS };
    constexpr std::size_t CHARACTER_SIZE = 20;
    constexpr std::size_t KERNING_SIZE = 10;
    switch (id) {
    case INFO:
        if (block.size() < 11)
            return false;
        m_padding.top = readInteger<std::uint8_t>(block, 7);
        m_padding.right = readInteger<std::uint8_t>(block, 8);
        m_padding.bottom = readInteger<std::uint8_t>(block, 9);
        m_padding.left = readInteger<std::uint8_t>(block, 10);
        return true;
    case COMMON:
        if (block.size() < 2)
            return false;
        m_commonHeight = readInteger<std::uint16_t>(block, 0);
        return true;
    case PAGES: {
        const std::size_t end = block.find('\0');
        if (end == std::string_view::npos)
            return false;
        m_atlasName = resolvePageName(block.substr(0, end), fntFile);
        return true;
    }
    case CHARACTERS:
        for (; block.size() >= CHARACTER_SIZE; block.remove_prefix(CHARACTER_SIZE)) {
            BMFontDef character;
            character.charID = readInteger<std::uint32_t>(block, 0);
            character.rect = Rect(readInteger<std::uint16_t>(block, 4), readInteger<std::uint16_t>(block, 6),
                                  readInteger<std::uint16_t>(block, 8), readInteger<std::uint16_t>(block, 10));
            character.xOffset = readInteger<std::int16_t>(block, 12);
            character.yOffset = readInteger<std::int16_t>(block, 14);
            character.xAdvance = readInteger<std::int16_t>(block, 16);
            m_characters.push_back(character);
        }
        return true;
    case KERNING_PAIRS:
        for (; block.size() >= KERNING_SIZE; block.remove_prefix(KERNING_SIZE)) {
            addKerning(readInteger<std::uint32_t>(block, 0), readInteger<std::uint32_t>(block, 4),
                       readInteger<std::int16_t>(block, 8));
        }
        return true;
    default:
        return true;
    }
}

void BMFontConfiguration::parseText(std::string_view text, const std::string& fntFile) {
    for (std::size_t end = text.find('\n'); end != std::string_view::npos; end = text.find('\n')) {
        const std::string_view line = text.substr(0, end);
        text.remove_prefix(end + 1);
        if (line.starts_with("info face")) {
            Padding padding;
            LineReader reader(line);
            reader.read("padding=", padding.top).read(",", padding.right).read(",", padding.bottom);
            if (reader.read(",", padding.left).isComplete())
                m_padding = padding;
        } else if (line.starts_with("common lineHeight")) {
            LineReader(line).read("lineHeight=", m_commonHeight);
        } else if (line.starts_with("page id")) {
            const std::size_t open = line.find('"');
            const std::size_t close = line.find('"', open + 1);
            if (open != std::string_view::npos && close != std::string_view::npos)
                m_atlasName = resolvePageName(line.substr(open + 1, close - open - 1), fntFile);
        } else if (line.starts_with("char") && !line.starts_with("chars c")) {
            parseCharacter(line);
        } else if (line.starts_with("kerning first")) {
            parseKerning(line);
        }
    }
}

void BMFontConfiguration::parseCharacter(std::string_view line) {
    BMFontDef character;
    LineReader reader(line);
    reader.read("id=", character.charID)
        .read("x=", character.rect.origin.x)
        .read("y=", character.rect.origin.y)
        .read("width=", character.rect.size.width)
        .read("height=", character.rect.size.height)
        .read("xoffset=", character.xOffset)
        .read("yoffset=", character.yOffset)
        .read("xadvance=", character.xAdvance);
    if (reader.isComplete())
        m_characters.push_back(character);
}

void BMFontConfiguration::parseKerning(std::string_view line) {
    int first = 0;
    int second = 0;
    int amount = 0;
    if (LineReader(line).read("first=", first).read("second=", second).read("amount=", amount).isComplete())
        addKerning(static_cast<std::uint32_t>(first), static_cast<std::uint32_t>(second), amount);
}

void BMFontConfiguration::addKerning(std::uint32_t first, std::uint32_t second, int amount) {
    m_kerning[first << 16 | (second & 0xffff)] = amount;
}

int BMFontConfiguration::getKerning(char16_t first, char16_t second) const {
    const auto found = m_kerning.find(std::uint32_t{first} << 16 | second);
    return found == m_kerning.end() ? 0 : found->second;
}

} // namespace engine
