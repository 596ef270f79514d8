#include "app/net/P2PInputBuffer.h"

#include <algorithm>
#include <cstdio>
#include <limits>

namespace {

constexpr std::size_t MIN_ASSEMBLED = 10;
constexpr int MAX_UNIT_DATA = 1'380'000;

constexpr int CHUNKS_PER_ACKNOWLEDGEMENT = 10;
/// So that what comes again doesn't choke the line.
constexpr int MAX_WANTED = 100;
/// Until a chunk is asked for once more. Each silence doubles the time.
constexpr std::chrono::milliseconds RETRY_TIME(30);
constexpr std::chrono::milliseconds MAX_PATIENCE(2000);
constexpr int MAX_SILENCES = 10;

std::size_t slotOf(int position) {
    return static_cast<std::size_t>(position % PEER_RING_SIZE / PEER_CHUNK_SIZE);
}

} // namespace

P2PInputBuffer::P2PInputBuffer(int peerId, int kind, int cookieId)
    : m_peerId(peerId),
      m_kind(kind),
      m_cookieId(cookieId),
      m_ring(PEER_RING_SIZE, '\0') {}

void P2PInputBuffer::close() {
    m_closed = true;
    m_assembled.clear();
}

void P2PInputBuffer::write(std::string_view chunk, int position) {
    ++m_unacknowledged;
    m_silences = 0;
    if (position < m_position || position % PEER_CHUNK_SIZE != 0 || chunk.size() > PEER_CHUNK_SIZE ||
        position > std::numeric_limits<int>::max() - PEER_CHUNK_SIZE)
        return;
    if (position - m_position >= PEER_RING_SIZE) {
        std::printf("**TOO FAST**");
        return;
    }
    m_chunkWaits = position == 0 && !m_hasStarted;
    m_hasStarted |= position == 0;
    if (m_chunkWaits)
        std::puts("get header");
    if (chunk.size() < PEER_CHUNK_SIZE)
        m_end = position + static_cast<int>(chunk.size());
    const std::size_t slot = slotOf(position);
    if (m_lengths[slot] != 0)
        return;
    chunk.copy(&m_ring[slot * PEER_CHUNK_SIZE], chunk.size());
    m_lengths[slot] = static_cast<std::uint16_t>(chunk.size());
    m_seenEnd = std::max(m_seenEnd, position + PEER_CHUNK_SIZE);
}

std::vector<std::string> P2PInputBuffer::drain() {
    std::vector<std::string> units;
    if (m_chunkWaits || m_closed)
        return units;
    bool hasEnded = false;
    while (!hasEnded && m_lengths[slotOf(m_position)] != 0) {
        const std::size_t slot = slotOf(m_position);
        m_assembled.append(m_ring, slot * PEER_CHUNK_SIZE, m_lengths[slot]);
        m_position += m_lengths[slot];
        m_lengths[slot] = 0;
        hasEnded = m_position == m_end;
    }
    cutUnits(units);
    if (hasEnded) {
        std::printf("Remote end peer %d cookieId %d lastDataOffset\n", m_peerId, m_cookieId);
        close();
    }
    return units;
}

void P2PInputBuffer::cutUnits(std::vector<std::string>& units) {
    std::string_view rest = m_assembled;
    while (rest.size() >= MIN_ASSEMBLED) {
        const std::size_t length = unitLength(rest);
        if (length > rest.size())
            break;
        if (length > 0)
            units.emplace_back(rest.substr(0, length));
        rest.remove_prefix(length > 0 ? length : 1);
    }
    m_assembled.erase(0, m_assembled.size() - rest.size());
}

std::size_t P2PInputBuffer::unitLength(std::string_view bytes) const {
    const bool live = m_kind == LIVE_STREAM;
    const bool known = live ? bytes[0] >= 1 && bytes[0] <= 3 && readInt32(bytes, 1) != 0 : bytes[0] == 1;
    const std::size_t headerSize = live ? LIVE_HEADER_SIZE : DATA_HEADER_SIZE;
    const int length = readInt32(bytes, headerSize - 4);
    return known && length > 0 && length <= MAX_UNIT_DATA ? headerSize + static_cast<std::size_t>(length) : 0;
}

int P2PInputBuffer::countMissing() const {
    int missing = m_position;
    while (missing < m_seenEnd && m_lengths[slotOf(missing)] == 0)
        missing += PEER_CHUNK_SIZE;
    return missing < m_seenEnd ? (missing - m_position) / PEER_CHUNK_SIZE : 0;
}

std::optional<P2PInputBuffer::Acknowledgement> P2PInputBuffer::takeAcknowledgement(Clock::time_point now) {
    const int missing = countMissing();
    const bool wants = missing > 0 && (m_position >= m_wantedEnd || now - m_wantedTime >= RETRY_TIME);
    if (!wants && m_unacknowledged < CHUNKS_PER_ACKNOWLEDGEMENT)
        return std::nullopt;
    return acknowledge(wants ? missing : 0, now);
}

std::optional<P2PInputBuffer::Acknowledgement> P2PInputBuffer::takeReminder(Clock::time_point now) {
    if (m_closed || m_silences == MAX_SILENCES)
        return std::nullopt;
    ++m_silences;
    // Without later chunks nobody knows how many are missing. The camera sends no more than there are.
    const int missing = countMissing();
    return acknowledge(missing > 0 ? missing : MAX_WANTED, now);
}

P2PInputBuffer::Acknowledgement P2PInputBuffer::acknowledge(int wanted, Clock::time_point now) {
    wanted = std::min(wanted, MAX_WANTED);
    if (wanted > 0) {
        m_wantedEnd = std::int64_t(m_position) + wanted * PEER_CHUNK_SIZE;
        m_wantedTime = now;
    }
    m_unacknowledged = 0;
    return {m_position, wanted};
}

std::chrono::milliseconds P2PInputBuffer::getPatience() const {
    return m_closed || countMissing() == 0 ? MAX_PATIENCE : std::min(MAX_PATIENCE, RETRY_TIME * (1 << m_silences));
}
