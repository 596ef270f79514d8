#pragma once

#include "app/media/player/StreamCodecs.h"
#include "tests/support/CameraStream.h"

#include <gtest/gtest.h>

extern "C" {
#include <libavformat/avformat.h>
}

/// A clip as IP cameras make them, in one of FFmpeg's formats.
inline void writeClip(const std::string& path, const char* format, const CameraStream& camera) {
    AVFormatContext* clip = nullptr;
    avformat_alloc_output_context2(&clip, nullptr, format, path.c_str());
    for (const auto& codec : {describeVideo(camera.header), describeAudio(camera.header)}) {
        if (!codec)
            continue;
        AVStream* stream = avformat_new_stream(clip, nullptr);
        avcodec_parameters_copy(stream->codecpar, codec.get());
    }
    avio_open(&clip->pb, path.c_str(), AVIO_FLAG_WRITE);
    ASSERT_GE(avformat_write_header(clip, nullptr), 0);
    const PacketPointer packet(av_packet_alloc());
    for (const StreamFrame& frame : camera.frames) {
        fillPacket(*packet, frame);
        av_packet_rescale_ts(packet.get(), {1, 1000}, clip->streams[packet->stream_index]->time_base);
        ASSERT_GE(av_write_frame(clip, packet.get()), 0);
        av_packet_unref(packet.get());
    }
    av_write_trailer(clip);
    avio_closep(&clip->pb);
    avformat_free_context(clip);
}
