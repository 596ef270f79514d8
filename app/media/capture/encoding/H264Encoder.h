#pragma once

#include "app/media/player/MediaPointers.h"

#include <atomic>
#include <functional>
#include <string_view>

/// Makes H.264 of pictures, with a key frame every two seconds: new viewers begin there. For one thread at a time,
/// unless noted.
class H264Encoder {
public:
    struct Format {
        int width = 0;
        int height = 0;
        int frameRate = 1;
        int bitrate = 0; // in bits a second
    };
    /// Gets each unit without its start code; before a key frame its parameter sets.
    using UnitCallback = std::function<void(std::string_view unit)>;

    /// False, with a line in the log, when such pictures can't be encoded. Then `encode` does nothing.
    bool open(const Format& format);
    void close() { m_codec.reset(); }

    /// NV12 in the format's size, its time in milliseconds.
    void encode(const AVFrame& picture, const UnitCallback& deliver);

    /// From the next picture on. Any thread.
    void setBitrate(int bitrate) { m_bitrate = bitrate; }

private:
    void applyBitrate();

    CodecPointer m_codec;
    FramePointer m_frame{av_frame_alloc()};
    PacketPointer m_packet{av_packet_alloc()};
    std::atomic<int> m_bitrate = 0;
    std::int64_t m_pictures = 0;
    std::int64_t m_lastKeyFrame = 0;
};
