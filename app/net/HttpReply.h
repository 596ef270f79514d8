#pragma once

#include <cstddef>
#include <string>
#include <string_view>

/// Puts the reply to an HTTP request together as it arrives from a device that may say anything.
class HttpReply {
public:
    /// Longer replies are cut.
    static constexpr std::size_t LONGEST = 1'000'000;

    void append(std::string_view bytes);
    /// True when nothing that follows would belong to the reply. Without a length, only the end of the connection
    /// tells.
    bool isWhole() const { return m_isWhole; }

    /// The status line, the headers and the body, in one piece also when it came in chunks.
    std::string getText() const { return m_head + m_body; }

private:
    void readHead();
    void joinChunks();

    std::string m_head; // with the empty line; empty until that has come
    std::string m_body;
    std::string m_pending; // not yet read
    std::size_t m_size = 0;
    std::size_t m_bodyLength = LONGEST;
    bool m_isChunked = false;
    bool m_isWhole = false;
};
