#pragma once

#include "app/media/player/PacketQueues.h"
#include "app/media/player/PlayerInput.h"

#include <stop_token>

/// Turns the packets of one stream into pictures or blocks of samples. Used by one thread at a time.
class StreamDecoder {
public:
    StreamDecoder(PacketQueues& packets, PacketQueues::Kind kind);

    bool open(const PlayerInput::Stream& stream);

    /// The next picture or block, valid until the next call. Waits for packets; null when `stop` is requested.
    const AVFrame* next(const std::stop_token& stop);
    /// Seconds in the stream; NaN for a frame without a time.
    double getTime(const AVFrame& frame) const;

private:
    PacketQueues& m_packets;
    PacketQueues::Kind m_kind;
    CodecPointer m_codec;
    FramePointer m_frame;
};
