#pragma once

#include "app/media/player/MediaPointers.h"

#include <array>
#include <condition_variable>
#include <cstddef>
#include <deque>
#include <mutex>
#include <optional>
#include <stop_token>

/// The packets between the thread that reads them and those that decode them. Waits end when `stop` is requested.
class PacketQueues {
public:
    enum Kind { VIDEO, AUDIO, KIND_COUNT };

    /// For a kind that is going to be taken. Only these count for the room.
    void open(Kind kind);

    /// Waits while the decoders have enough to do.
    void waitForRoom(const std::stop_token& stop);
    /// Null for the end of the stream.
    void put(Kind kind, PacketPointer packet);

    /// Waits for a packet. Nothing when stopped.
    std::optional<PacketPointer> take(Kind kind, const std::stop_token& stop);
    bool isEmpty(Kind kind) const;

private:
    struct Queue {
        bool open = false;
        std::deque<PacketPointer> packets;
    };

    bool hasRoom() const;

    mutable std::mutex m_mutex;
    std::condition_variable_any m_changed;
    std::array<Queue, KIND_COUNT> m_queues;
    std::size_t m_bytes = 0;
};
