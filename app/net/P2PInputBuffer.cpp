#include "app/net/P2PInputBuffer.h"

#include <algorithm>
#include <cstdio>
#include <limits>

namespace {

constexpr std::size_t MinAssembled = 10;
constexpr int MaxUnitData = 1'380'000;

constexpr int ChunksPerAcknowledgement = 10;
/// So that what comes again doesn't choke the line.
constexpr int MaxWanted = 100;
/// Until a chunk is asked for once more. Each silence doubles the time.
constexpr std::chrono::milliseconds RetryTime(30);
constexpr std::chrono::milliseconds MaxPatience(2000);
constexpr int MaxSilences = 10;

std::size_t slotOf(int position) {
    return static_cast<std::size_t>(position % PeerRingSize / PeerChunkSize);
}

} // namespace

P2PInputBuffer::P2PInputBuffer(int peerId, int kind, int cookieId)
    : m_peerId(peerId),
      m_kind(kind),
      m_cookieId(cookieId),
      m_ring(PeerRingSize, '\0') {}

void P2PInputBuffer::close() {
    m_closed = true;
    m_assembled.clear();
}

void P2PInputBuffer::write(std::string_view chunk, int position) {
    ++m_unacknowledged;
    m_silences = 0;
    if (position < m_position || position % PeerChunkSize != 0 || chunk.size() > PeerChunkSize ||
        position > std::numeric_limits<int>::max() - PeerChunkSize)
        return;
    if (position - m_position >= PeerRingSize) {
        std::printf("**TOO FAST**");
        return;
    }
    m_chunkWaits = position == 0 && !m_hasStarted;
    m_hasStarted |= position == 0;
    if (m_chunkWaits)
        std::puts("get header");
    if (chunk.size() < PeerChunkSize)
        m_end = position + static_cast<int>(chunk.size());
    const std::size_t slot = slotOf(position);
    if (m_lengths[slot] != 0)
        return;
    chunk.copy(&m_ring[slot * PeerChunkSize], chunk.size());
    m_lengths[slot] = static_cast<std::uint16_t>(chunk.size());
    m_seenEnd = std::max(m_seenEnd, position + PeerChunkSize);
}

std::vector<std::string> P2PInputBuffer::drain() {
    std::vector<std::string> units;
    if (m_chunkWaits || m_closed)
        return units;
    bool hasEnded = false;
    while (!hasEnded && m_lengths[slotOf(m_position)] != 0) {
        const std::size_t slot = slotOf(m_position);
        m_assembled.append(m_ring, slot * PeerChunkSize, m_lengths[slot]);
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
    while (rest.size() >= MinAssembled) {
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
    const bool live = m_kind == LiveStream;
    const bool known = live ? bytes[0] >= 1 && bytes[0] <= 3 && readInt32(bytes, 1) != 0 : bytes[0] == 1;
    const std::size_t headerSize = live ? LiveHeaderSize : DataHeaderSize;
    const int length = readInt32(bytes, headerSize - 4);
    return known && length > 0 && length <= MaxUnitData ? headerSize + static_cast<std::size_t>(length) : 0;
}

int P2PInputBuffer::countMissing() const {
    int missing = m_position;
    while (missing < m_seenEnd && m_lengths[slotOf(missing)] == 0) {
        missing += PeerChunkSize;
    }
    return missing < m_seenEnd ? (missing - m_position) / PeerChunkSize : 0;
}

std::optional<P2PInputBuffer::Acknowledgement> P2PInputBuffer::takeAcknowledgement(Clock::time_point now) {
    const int missing = countMissing();
    const bool wants = missing > 0 && (m_position >= m_wantedEnd || now - m_wantedTime >= RetryTime);
    if (!wants && m_unacknowledged < ChunksPerAcknowledgement)
        return std::nullopt;
    return acknowledge(wants ? missing : 0, now);
}

std::optional<P2PInputBuffer::Acknowledgement> P2PInputBuffer::takeReminder(Clock::time_point now) {
    if (m_closed || m_silences == MaxSilences)
        return std::nullopt;
    ++m_silences;
    // Without later chunks nobody knows how many are missing. The camera sends no more than there are.
    const int missing = countMissing();
    return acknowledge(missing > 0 ? missing : MaxWanted, now);
}

P2PInputBuffer::Acknowledgement P2PInputBuffer::acknowledge(int wanted, Clock::time_point now) {
    wanted = std::min(wanted, MaxWanted);
    if (wanted > 0) {
        m_wantedEnd = std::int64_t(m_position) + wanted * PeerChunkSize;
        m_wantedTime = now;
    }
    m_unacknowledged = 0;
    return {m_position, wanted};
}

std::chrono::milliseconds P2PInputBuffer::getPatience() const {
    return m_closed || countMissing() == 0 ? MaxPatience : std::min(MaxPatience, RetryTime * (1 << m_silences));
}
