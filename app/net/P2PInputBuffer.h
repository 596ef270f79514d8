#pragma once

#include "app/net/PeerMessage.h"

#include <array>
#include <chrono>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The viewer's side of a transfer: puts the chunks in order and cuts the units out of them. Not thread-safe.
class P2PInputBuffer {
public:
    /// Request kind of live streams. Their units are
    ///   kind: 1 stream header, 2 whole unit, 3 piece (1) | camera id (4) | length (4) | data
    /// and those of all other kinds
    ///   1 (1) | length (4) | data
    static constexpr int LIVE_STREAM = 1;
    static constexpr std::size_t LIVE_HEADER_SIZE = 9;
    static constexpr std::size_t DATA_HEADER_SIZE = 5;

    P2PInputBuffer(int peerId, int kind, int cookieId);

    int getPeerId() const { return m_peerId; }
    int getKind() const { return m_kind; }
    int getCookieId() const { return m_cookieId; }
    bool belongsTo(int peerId, int cookieId) const { return peerId == m_peerId && cookieId == m_cookieId; }

    bool isClosed() const { return m_closed; }
    void close();

    /// Ignores chunks that it has, that are too far ahead or that can't be part of a stream.
    void write(std::string_view chunk, int position);

    /// Takes the chunks that are in order and gives the units, headers included, that they complete. Nothing before the
    /// second chunk has come. Closes itself at the end of the stream.
    std::vector<std::string> drain();

    /// What the camera must be told: everything before the position has come, and so many chunks from there are wanted
    /// again.
    struct Acknowledgement {
        int position = 0;
        int missing = 0;
    };
    using Clock = std::chrono::steady_clock;

    /// After each chunk: nothing as long as enough was told.
    std::optional<Acknowledgement> takeAcknowledgement(Clock::time_point now);
    /// After a time without chunks. Nothing once the camera has been silent for too long.
    std::optional<Acknowledgement> takeReminder(Clock::time_point now);
    /// How long to wait for a chunk until then.
    std::chrono::milliseconds getPatience() const;

private:
    void cutUnits(std::vector<std::string>& units);
    /// Length of the unit at the start of the bytes; 0 when none starts there.
    std::size_t unitLength(std::string_view bytes) const;
    /// Chunks that are missing at the position, as far as later ones tell.
    int countMissing() const;
    Acknowledgement acknowledge(int wanted, Clock::time_point now);

    const int m_peerId;
    const int m_kind;
    const int m_cookieId;

    std::string m_ring;                                     // each chunk at its position modulo the ring's size
    std::array<std::uint16_t, PEER_RING_SLOTS> m_lengths{}; // of the chunks in the ring; 0 for none
    std::string m_assembled;                                // in order, not yet cut into units
    int m_position = 0;
    int m_seenEnd = 0;         // of the furthest chunk that has come
    int m_end = -1;            // of the stream; -1 while unknown
    bool m_hasStarted = false; // the first chunk has come
    bool m_chunkWaits = false; // it came last, and waits for the next
    bool m_closed = false;

    int m_unacknowledged = 0; // chunks since the last acknowledgement
    int m_silences = 0;       // in a row
    // Up to where chunks have been asked for again, and when
    std::int64_t m_wantedEnd = 0;
    Clock::time_point m_wantedTime;
};
