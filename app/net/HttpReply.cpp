#include "app/net/HttpReply.h"

#include "app/foundation/StringHelpers.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <optional>

namespace {

constexpr std::string_view LINE_END = "\r\n";
constexpr std::string_view HEAD_END = "\r\n\r\n";
constexpr std::size_t LONGEST_CHUNK_LINE = 1000;

std::optional<std::size_t> readNumber(std::string_view text, int base) {
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    std::size_t number = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), number, base).ec != std::errc())
        return std::nullopt;
    return number;
}

/// Empty when there is no such header. The name is given as it follows the line before.
std::string_view findHeader(std::string_view lowerCaseHead, std::string_view name) {
    const std::size_t start = lowerCaseHead.find(name);
    if (start == std::string_view::npos)
        return {};
    lowerCaseHead.remove_prefix(start + name.size());
    return lowerCaseHead.substr(0, lowerCaseHead.find(LINE_END));
}

} // namespace

void HttpReply::append(std::string_view bytes) {
    if (m_isWhole)
        return;
    bytes = bytes.substr(0, LONGEST - m_size);
    m_size += bytes.size();
    m_pending += bytes;
    if (m_head.empty())
        readHead();
    if (m_head.empty()) {
        m_isWhole = m_size == LONGEST;
        return;
    }
    if (m_isChunked) {
        joinChunks();
    } else {
        m_body += m_pending.substr(0, m_bodyLength - m_body.size());
        m_pending.clear();
        m_isWhole = m_body.size() == m_bodyLength;
    }
    m_isWhole = m_isWhole || m_size == LONGEST;
}

void HttpReply::readHead() {
    const std::size_t end = m_pending.find(HEAD_END);
    if (end == std::string::npos)
        return;
    m_head = m_pending.substr(0, end + HEAD_END.size());
    m_pending.erase(0, m_head.size());

    const std::string head = toLower(m_head);
    m_isChunked = findHeader(head, "\r\ntransfer-encoding:").find("chunked") != std::string_view::npos;
    const auto length = readNumber(findHeader(head, "\r\ncontent-length:"), 10);
    m_bodyLength = std::min(length.value_or(LONGEST), LONGEST);
}

void HttpReply::joinChunks() {
    std::string_view rest = m_pending;
    while (true) {
        const std::size_t lineEnd = rest.find(LINE_END);
        if (lineEnd == std::string_view::npos) {
            m_isWhole = rest.size() > LONGEST_CHUNK_LINE;
            break;
        }
        const auto length = readNumber(rest.substr(0, lineEnd), 16);
        if (length.value_or(0) == 0 || *length > LONGEST) {
            m_isWhole = true;
            break;
        }
        const std::size_t start = lineEnd + LINE_END.size();
        if (rest.size() < start + *length + LINE_END.size())
            break;
        m_body += rest.substr(start, *length);
        rest.remove_prefix(start + *length + LINE_END.size());
    }
    m_pending.erase(0, m_pending.size() - rest.size());
}
