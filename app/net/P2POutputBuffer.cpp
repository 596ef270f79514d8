#include "app/net/P2POutputBuffer.h"

#include "app/net/PeerSocket.h"

#include <algorithm>
#include <cstdio>
#include <limits>

namespace {

/// Most that may wait together with a unit that begins anew, and with any other.
constexpr std::size_t MAX_PENDING_START = 1'048'576;
constexpr std::size_t MAX_PENDING = 4'194'304;
/// A full window goes on when no more than this is unacknowledged.
constexpr std::int64_t RESUME_SIZE = 1'366'199;

} // namespace

P2POutputBuffer::P2POutputBuffer(int peerId, int kind, int cookieId, PeerSocket* socket)
    : m_socket(socket),
      m_peerId(peerId),
      m_kind(kind),
      m_cookieId(cookieId) {}

void P2POutputBuffer::write(std::string_view unit) {
    if (unit.empty())
        return;
    flush();
    if (!accepts(unit))
        return;
    m_pending += unit;
    flush();
}

bool P2POutputBuffer::accepts(std::string_view unit) {
    const std::size_t size = m_pending.size() + unit.size();
    if (unit[0] == 1) {
        if (size > MAX_PENDING_START) {
            m_dropping = true;
            return false;
        }
        if (m_pending.size() > PEER_CHUNK_SIZE)
            return false;
        m_dropping = false;
        m_chainBroken = false;
        return true;
    }
    if (m_dropping)
        return false;
    if (size > MAX_PENDING)
        m_chainBroken = true;
    else if (unit[0] == 2)
        m_chainBroken = false;
    return !m_chainBroken;
}

void P2POutputBuffer::flush() {
    std::string_view rest = m_pending;
    while (rest.size() >= PEER_CHUNK_SIZE && sendChunk(rest.substr(0, PEER_CHUNK_SIZE)))
        rest.remove_prefix(PEER_CHUNK_SIZE);
    m_pending.erase(0, m_pending.size() - rest.size());
}

bool P2POutputBuffer::sendChunk(std::string_view chunk) {
    std::int64_t position = 0;
    {
        const std::lock_guard lock(m_mutex);
        if (m_paused)
            return false;
        const std::int64_t end = m_written + PEER_CHUNK_SIZE;
        // Positions travel in 32 bits: a longer stream ends here, and the viewer asks anew.
        if (end - m_acknowledged >= PEER_RING_SIZE || end > std::numeric_limits<std::int32_t>::max()) {
            std::printf("bufferConfirmedPosition %d \n", static_cast<int>(m_acknowledged));
            std::printf("bufferPosition %d \n", static_cast<int>(m_written));
            std::printf("output buffer full, wait for ack peerId %d/sourceId %d/cookieId %d\n", m_peerId, m_kind,
                        m_cookieId);
            m_paused = true;
            return false;
        }
        const auto place = static_cast<std::size_t>(m_written % PEER_RING_SIZE);
        m_ring.replace(place, PEER_CHUNK_SIZE, chunk); // appends while the ring grows
        position = m_written;
        m_written = end;
    }
    const auto payload = packInt32(m_cookieId, static_cast<int>(position));
    m_socket->sendMessage(PeerMessage::DATA_CHUNK, m_peerId, {payload.data(), payload.size()}, chunk);
    return true;
}

void P2POutputBuffer::onAck(int position, int count) {
    const std::lock_guard lock(m_mutex);
    // One that was overtaken by a later one tells nothing; its chunks may have left the ring.
    if (position < m_acknowledged || position > m_written)
        return;
    resend(position, count);
    m_acknowledged = position;
    if (m_written - m_acknowledged <= RESUME_SIZE)
        m_paused = false;
}

void P2POutputBuffer::resend(std::int64_t position, int count) const {
    for (; count > 0 && position < m_written; --count, position += PEER_CHUNK_SIZE) {
        const auto place = static_cast<std::size_t>(position % PEER_RING_SIZE);
        const auto payload = packInt32(m_cookieId, static_cast<int>(position));
        m_socket->sendMessage(PeerMessage::DATA_CHUNK, m_peerId, {payload.data(), payload.size()},
                              std::string_view(m_ring).substr(place, PEER_CHUNK_SIZE));
    }
}
