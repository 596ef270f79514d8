#pragma once

#include "app/net/FrameFormat.h"

#include <string>
#include <utility>

/// A frame from a server, as the screens get it.
class EventCustonServerFrame {
public:
    EventCustonServerFrame() = default;
    EventCustonServerFrame(FrameEncryption encType, int sequence, int srcAddrId, int dstAddrId, FrameCommand command,
                           FrameType type, std::string body)
        : m_encType(encType),
          m_sequence(sequence),
          m_srcAddrId(srcAddrId),
          m_dstAddrId(dstAddrId),
          m_command(command),
          m_type(type),
          m_body(std::move(body)) {}

    FrameEncryption getEncType() const { return m_encType; }
    void setEncType(FrameEncryption encType) { m_encType = encType; }
    /// In a reply the number of the request that it answers, or `UNKNOWN_REQUEST` from who doesn't repeat it.
    int getSequence() const { return m_sequence; }
    void setSequence(int sequence) { m_sequence = sequence; }
    /// Whether it answers a request that left before the one with the number `first`: maybe a former page's.
    bool isLateFor(int first) const { return m_sequence != UNKNOWN_REQUEST && m_sequence < first; }
    int getSrcAddrId() const { return m_srcAddrId; }
    void setSrcAddrId(int id) { m_srcAddrId = id; }
    /// False for what the service itself says: it has no positive address.
    bool isFromDeviceOtherThan(int addrId) const { return m_srcAddrId > 0 && m_srcAddrId != addrId; }
    int getDstAddrId() const { return m_dstAddrId; }
    void setDstAddrId(int id) { m_dstAddrId = id; }
    FrameCommand getCommand() const { return m_command; }
    void setCommand(FrameCommand command) { m_command = command; }
    FrameType getType() const { return m_type; }
    void setType(FrameType type) { m_type = type; }
    /// JSON text as a rule.
    const std::string& getBody() const { return m_body; }
    void setBody(std::string body) { m_body = std::move(body); }

private:
    FrameEncryption m_encType = FRAME_PLAIN;
    int m_sequence = 0;
    int m_srcAddrId = 0;
    int m_dstAddrId = 0;
    FrameCommand m_command = FrameCommand::NET_ERROR;
    FrameType m_type = FRAME_REQUEST;
    std::string m_body;
};
