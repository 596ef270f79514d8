#pragma once

#include "app/media/player/MediaPointers.h"
#include "app/media/player/PlayerClock.h"
#include "app/media/player/SoundPace.h"

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <span>
#include <stop_token>
#include <vector>

extern "C" {
#include <libswresample/swresample.h>
}

/// The sound between the thread that decodes it and the loudspeaker, which gets two channels.
class SoundFeed {
public:
    /// `pictures` tells the position that the sound must keep to.
    SoundFeed(int sampleRate, const PlayerClock& pictures);

    /// Waits while enough sound is there, or until `stop` is requested. `time` is in seconds, or NaN.
    void put(const AVFrame& frame, double time, const std::stop_token& stop);

    /// For the loudspeaker's thread. Never waits: gaps are filled with silence.
    void fill(std::span<std::int16_t> samples);

private:
    struct Block {
        FramePointer frame;
        double time = 0;
    };

    /// By how many seconds the block would be heard too early. NaN when nothing tells.
    double getLead(const Block& block, PlayerTime heard) const;
    /// The next block that isn't too early; passes over those that are much too late, as long as enough remain. Without
    /// a frame when there is none.
    Block takeDue(PlayerTime heard);

    // With m_mutex

    /// Seconds of sound in the blocks.
    double getWaiting() const;
    /// Enough to begin after a silence.
    bool hasReserve() const;

    bool convertNext(PlayerTime heard);
    bool prepareResampler(AVFrame& frame);

    const int m_sampleRate;
    const PlayerClock& m_pictures;

    std::mutex m_mutex;
    std::condition_variable_any m_taken;
    std::deque<Block> m_blocks; // guarded by m_mutex, like the next
    PlayerTime m_lastFill = playerNow();
    bool m_isSilent = true; // nothing was there, or due

    // For the loudspeaker's thread
    SoundPace m_pace;
    std::unique_ptr<SwrContext, MediaDeleter<swr_free>> m_resampler;
    FramePointer m_resampled; // the last frame that went through it
    std::vector<std::int16_t> m_samples;
    std::span<const std::int16_t> m_rest; // of m_samples
};
