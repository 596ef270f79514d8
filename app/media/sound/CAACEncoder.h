#pragma once

#include "app/media/player/MediaPointers.h"

#include <cstdint>
#include <span>
#include <string>

/// Makes AAC of speech, one frame at a time. For one thread.
class CAACEncoder {
public:
    /// Raw frames need the stream's header to be decoded; ADTS ones bring what it says.
    enum class Framing { RAW, ADTS };

    static constexpr int FRAME_SAMPLES = 1024; // of each channel
    static constexpr int DELAY_FRAMES = 2;     // until the sound of one can be heard whole

    /// False when that can't be encoded: `encode` gives nothing then.
    bool open(int sampleRate, int channels, Framing framing);
    /// Takes at most one frame; a shorter one is filled with silence. Gives a frame, or nothing while the encoder
    /// begins.
    std::string encode(std::span<const std::int16_t> samples);

private:
    std::string createHeader(int frameSize) const;

    Framing m_framing = Framing::RAW;
    CodecPointer m_codec;
    FramePointer m_frame;
    PacketPointer m_packet;
};
