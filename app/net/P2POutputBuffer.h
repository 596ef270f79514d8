#pragma once

#include "app/net/PeerMessage.h"

#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>

class PeerSocket;

/// The camera's side of one transfer to a viewer. Cuts a stream into chunks, sends as many as the viewer's
/// acknowledgements allow, and keeps them to send them again.
///
/// The stream comes in units. A unit that starts with 1 begins anew: it can be understood without those before.
class P2POutputBuffer {
public:
    P2POutputBuffer(int peerId, int kind, int cookieId, PeerSocket* socket);

    int getKind() const { return m_kind; }

    /// Drops the unit when too much is waiting, and those that would make no sense without it. The rest after the last
    /// whole chunk waits for the next unit. One thread at a time.
    void write(std::string_view unit);

    /// The viewer has everything before `position` and lacks `count` chunks from there on. Any thread.
    void onAck(int position, int count);

private:
    bool accepts(std::string_view unit);
    void flush();
    /// False when the window is full.
    bool sendChunk(std::string_view chunk);
    void resend(std::int64_t position, int count) const;

    PeerSocket* const m_socket;
    const int m_peerId;
    const int m_kind;
    const int m_cookieId;

    // Used by write alone
    std::string m_pending;      // not yet cut into chunks
    bool m_dropping = true;     // until a unit that begins anew
    bool m_chainBroken = false; // until a unit that begins a chain of encryption: one that starts with 1 or 2

    std::mutex m_mutex; // guards the rest
    std::string m_ring; // the chunks sent last, each at its position modulo the ring's size
    std::int64_t m_acknowledged = 0;
    std::int64_t m_written = 0;
    bool m_paused = false; // the window is full
};
