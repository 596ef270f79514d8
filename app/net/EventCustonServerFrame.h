#pragma once

#include <cstdint>
#include <string>
#include <utility>

/// A frame from a server, as the screens get it.
class EventCustonServerFrame {
public:
    EventCustonServerFrame() = default;
    EventCustonServerFrame(int encType, int sequence, int srcAddrId, int dstAddrId, int command, int type,
                           std::string body)
        : m_encType(encType),
          m_sequence(sequence),
          m_srcAddrId(srcAddrId),
          m_dstAddrId(dstAddrId),
          m_command(static_cast<std::uint8_t>(command)),
          m_type(static_cast<std::uint8_t>(type)),
          m_body(std::move(body)) {}

    /// One of the encryptions of FrameFormat.h.
    int getEncType() const { return m_encType; }
    void setEncType(int encType) { m_encType = encType; }
    int getSequence() const { return m_sequence; }
    void setSequence(int sequence) { m_sequence = sequence; }
    int getSrcAddrId() const { return m_srcAddrId; }
    void setSrcAddrId(int id) { m_srcAddrId = id; }
    int getDstAddrId() const { return m_dstAddrId; }
    void setDstAddrId(int id) { m_dstAddrId = id; }
    std::uint8_t getCommand() const { return m_command; }
    void setCommand(std::uint8_t command) { m_command = command; }
    /// 0 request or push, 1 reply.
    std::uint8_t getType() const { return m_type; }
    void setType(std::uint8_t type) { m_type = type; }
    /// JSON text as a rule.
    const std::string& getBody() const { return m_body; }
    void setBody(std::string body) { m_body = std::move(body); }

private:
    int m_encType = 0;
    int m_sequence = 0;
    int m_srcAddrId = 0;
    int m_dstAddrId = 0;
    std::uint8_t m_command = 0;
    std::uint8_t m_type = 0;
    std::string m_body;
};
