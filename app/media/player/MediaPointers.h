#pragma once

#include <memory>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavutil/frame.h>
}

// FFmpeg's objects with an owner

template <auto FREE>
struct MediaDeleter {
    template <typename Object>
    void operator()(Object* object) const {
        FREE(&object);
    }
};

using PacketPointer = std::unique_ptr<AVPacket, MediaDeleter<av_packet_free>>;
using FramePointer = std::unique_ptr<AVFrame, MediaDeleter<av_frame_free>>;
using CodecPointer = std::unique_ptr<AVCodecContext, MediaDeleter<avcodec_free_context>>;
using CodecParametersPointer = std::unique_ptr<AVCodecParameters, MediaDeleter<avcodec_parameters_free>>;
