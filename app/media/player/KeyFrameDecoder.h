#pragma once

#include "app/media/player/MediaPointers.h"
#include "app/media/player/PictureConverter.h"

#include <memory>
#include <string_view>

struct StreamHeader;

/// Shows key frames one by one, each without those around it. Used by one thread.
class KeyFrameDecoder {
public:
    /// `keyFrame` is a unit's payload from the header's stream. Null when it can't be decoded.
    std::shared_ptr<const PlayerPicture> decode(const std::shared_ptr<const StreamHeader>& header,
                                                std::string_view keyFrame, int width, int height);

private:
    bool open(const std::shared_ptr<const StreamHeader>& header);

    std::shared_ptr<const StreamHeader> m_header; // of the stream that the decoder was opened for
    CodecPointer m_codec;
    FramePointer m_frame{av_frame_alloc()};
    PictureConverter m_converter;
};
