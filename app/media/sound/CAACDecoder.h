#pragma once

#include "app/media/player/MediaPointers.h"

#include <cstdint>
#include <string>
#include <vector>

/// Makes samples of AAC frames that have an ADTS header, their first channel only. For one thread.
class CAACDecoder {
public:
    CAACDecoder();

    /// Nothing for a damaged frame.
    std::vector<std::int16_t> decode(const std::string& frame);

private:
    CodecPointer m_codec;
    FramePointer m_frame;
};
