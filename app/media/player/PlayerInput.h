#pragma once

#include "app/media/player/MediaPointers.h"

#include <optional>

/// Where the player's packets come from. Used by one thread.
class PlayerInput {
public:
    struct Stream {
        int index = 0; // `AVPacket::stream_index` of its packets
        AVRational timeBase = {1, 1000};
        double frameDuration = 0; // seconds; 0 when unknown
        CodecParametersPointer codec;
    };

    enum class Result {
        PACKET,
        END_OF_STREAM, // perhaps for now; comes once after the last packet
        CLOSED,        // nothing will come any more
    };

    virtual ~PlayerInput() = default;

    /// Finds the streams. False when there is nothing to play. Like `read`, it may take its time, but ends soon after
    /// the player is stopped.
    virtual bool open() = 0;
    /// Waits for a packet and puts it into the empty `packet`.
    virtual Result read(AVPacket& packet) = 0;

    const std::optional<Stream>& getVideo() const { return m_video; }
    const std::optional<Stream>& getAudio() const { return m_audio; }
    /// Whether packets come at the pace at which they must play.
    bool isRealtime() const { return m_realtime; }

protected:
    std::optional<Stream> m_video;
    std::optional<Stream> m_audio;
    bool m_realtime = false;
};
