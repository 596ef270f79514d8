#pragma once

#include "app/media/format/FrameUnits.h"
#include "app/media/format/StreamFrame.h"
#include "app/net/RelayPage.h"

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>
#include <stop_token>
#include <string_view>

/// The way of a camera's encrypted stream from the network to the player: it is decrypted, cut into units, and waits
/// here until the player takes it. What the player gets begins at time 0 and has no gaps, whatever the camera's clock
/// does.
class StreamIntake {
public:
    /// When so many units wait, others are dropped: the network never waits for the player.
    static constexpr std::size_t CAPACITY = 301;

    // Any thread

    /// Forgets the stream before, and takes units from now on. Does nothing while it is open for recordings.
    void open();
    /// Likewise for units that only `put` brings: what the network still has of a live stream is dropped.
    void openForRecordings();
    /// Drops what waits, and all that comes until the next `open`.
    void close();
    bool isOpen() const;

    /// On the thread that received the data.
    void receive(std::string_view data, RelayPage::StreamData kind);
    /// A recorded unit, for a time of the player's stream. False, and nothing is taken, when there is no room.
    bool put(StreamFrame& frame, std::uint32_t time);

    /// On the player's thread. The oldest unit; waits until there is one or `stop` is requested.
    std::optional<StreamFrame> pop(const std::stop_token& stop);

    /// What the camera's clock said at a time of the player's stream. Both in units of the stream's header. Later calls
    /// must not ask for earlier times.
    std::uint32_t toCameraTime(std::uint32_t time);

private:
    /// From one time of the player's stream on, the camera's clock is ahead by this, modulo 2^32.
    struct ClockOffset {
        std::uint32_t from;
        std::uint32_t lead;
    };

    /// With m_mutex
    bool setTime(StreamFrame& frame);

    // Held while data is decrypted, and before m_mutex
    mutable std::mutex m_assemblyMutex;
    bool m_isOpen = false;
    bool m_isForRecordings = false;
    FrameUnits m_units;

    std::mutex m_mutex;
    std::condition_variable_any m_arrived;
    std::deque<StreamFrame> m_frames;
    std::uint32_t m_firstTime = 0; // the camera's, of the first unit that has an offset of its own
    std::uint32_t m_lastTime = 0;  // the player's
    std::deque<ClockOffset> m_clockOffsets;
};
