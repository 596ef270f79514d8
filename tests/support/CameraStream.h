#pragma once

#include "app/media/format/StreamFrame.h"
#include "app/media/format/StreamHeader.h"
#include "app/media/player/MediaPointers.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>
#include <stdexcept>
#include <string>
#include <vector>

extern "C" {
#include <libavutil/opt.h>
}

/// What a camera sends: H.264 or H.265 pictures in one grey each, and a tone in AAC. Times are in milliseconds.
struct CameraStream {
    struct Options {
        int width = 320;
        int height = 240;
        int pictures = 50;
        int picturesPerSecond = 25;
        int keyFrameDistance = 25;
        int sampleRate = 8000; // 0 for no sound
        bool isH265 = false;
        bool noisy = false; // pictures that are as hard to decode as real ones
    };

    /// The brightness of a picture, far enough from its neighbours' to know it again.
    static int getGrey(int picture) { return 40 + picture * 37 % 160; }

    explicit CameraStream(const Options& options) {
        header.width = static_cast<std::uint16_t>(options.width);
        header.height = static_cast<std::uint16_t>(options.height);
        encodePictures(options);
        if (options.sampleRate > 0)
            encodeSound(options);
        std::ranges::stable_sort(frames, {}, &StreamFrame::timestamp);
    }

    StreamHeader header;
    std::vector<StreamFrame> frames;

private:
    static constexpr std::uint32_t AVC1 = 0x31637661;
    static constexpr std::uint32_t HVC1 = 0x31637668;
    static constexpr std::uint32_t MP4A = 0x6134706d;

    void encodePictures(const Options& options) {
        const CodecPointer codec = create(options.isH265 ? "libx265" : "libx264");
        codec->width = options.width;
        codec->height = options.height;
        codec->pix_fmt = AV_PIX_FMT_YUV420P;
        codec->time_base = {1, options.picturesPerSecond};
        codec->gop_size = options.keyFrameDistance;
        codec->max_b_frames = 0; // like cameras
        codec->bit_rate = options.width * options.height * 4;
        av_opt_set(codec->priv_data, "preset", "ultrafast", 0);
        av_opt_set(codec->priv_data, "tune", "zerolatency", 0);
        av_opt_set(codec->priv_data, "x264-params", "scenecut=0", 0);
        if (options.isH265)
            av_opt_set(codec->priv_data, "x265-params", "log-level=none:pools=none:frame-threads=1", 0);
        header.videoCodec = options.isH265 ? HVC1 : AVC1;
        header.videoExtradata = open(*codec);

        const FramePointer frame(av_frame_alloc());
        frame->width = options.width;
        frame->height = options.height;
        frame->format = codec->pix_fmt;
        av_frame_get_buffer(frame.get(), 0);
        for (int i = 0; i < options.pictures; ++i) {
            av_frame_make_writable(frame.get());
            for (int plane = 0; plane < 3; ++plane)
                std::memset(frame->data[plane], plane == 0 ? getGrey(i) : 128,
                            static_cast<std::size_t>(frame->linesize[plane]) * frame->height / (plane == 0 ? 1 : 2));
            if (options.noisy)
                addNoise(*frame, i);
            frame->pts = i;
            encode(*codec, frame.get(), StreamFrame::VIDEO, 1000.0 / options.picturesPerSecond);
        }
    }

    /// A texture that moves over the picture.
    static void addNoise(AVFrame& frame, int picture) {
        for (int y = 0; y < frame.height; ++y)
            for (int x = 0; x < frame.width; ++x)
                frame.data[0][y * frame.linesize[0] + x] = static_cast<std::uint8_t>(
                    128 + 60 * std::sin((x + 3 * picture) * 0.07) * std::cos((y + picture) * 0.05) + (x * y >> 3) % 9);
    }

    void encodeSound(const Options& options) {
        const CodecPointer codec = create("aac");
        codec->sample_rate = options.sampleRate;
        codec->ch_layout = AV_CHANNEL_LAYOUT_MONO;
        codec->sample_fmt = AV_SAMPLE_FMT_FLTP;
        codec->bit_rate = 24'000;
        codec->time_base = {1, options.sampleRate};
        header.audioCodec = MP4A;
        header.channels = 1;
        header.sampleRate = static_cast<std::uint32_t>(options.sampleRate);
        header.audioExtradata = open(*codec).substr(0, 2);

        const FramePointer frame(av_frame_alloc());
        frame->nb_samples = codec->frame_size;
        frame->format = codec->sample_fmt;
        frame->ch_layout = codec->ch_layout;
        frame->sample_rate = codec->sample_rate;
        av_frame_get_buffer(frame.get(), 0);
        for (int sample = 0; sample < options.sampleRate * options.pictures / options.picturesPerSecond;
             sample += frame->nb_samples) {
            av_frame_make_writable(frame.get());
            for (int i = 0; i < frame->nb_samples; ++i)
                reinterpret_cast<float*>(frame->data[0])[i] =
                    static_cast<float>(0.5 * std::sin((sample + i) * 2 * std::numbers::pi * 440 / options.sampleRate));
            frame->pts = sample;
            encode(*codec, frame.get(), StreamFrame::AUDIO, 1000.0 / options.sampleRate);
        }
    }

    static CodecPointer create(const char* encoder) {
        const AVCodec* codec = avcodec_find_encoder_by_name(encoder);
        if (!codec)
            throw std::runtime_error(std::string("No encoder ") + encoder);
        return CodecPointer(avcodec_alloc_context3(codec));
    }

    static std::string open(AVCodecContext& codec) {
        codec.flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        if (avcodec_open2(&codec, codec.codec, nullptr) < 0)
            throw std::runtime_error("The encoder doesn't open");
        return {reinterpret_cast<const char*>(codec.extradata), static_cast<std::size_t>(codec.extradata_size)};
    }

    void encode(AVCodecContext& codec, const AVFrame* frame, std::uint8_t type, double unit) {
        avcodec_send_frame(&codec, frame);
        const PacketPointer packet(av_packet_alloc());
        while (avcodec_receive_packet(&codec, packet.get()) >= 0) {
            const bool isKeyFrame = type == StreamFrame::VIDEO && (packet->flags & AV_PKT_FLAG_KEY);
            frames.push_back({isKeyFrame ? StreamFrame::KEY_FRAME : type,
                              static_cast<std::uint32_t>(std::lround(std::max<double>(0, packet->pts * unit))),
                              {reinterpret_cast<const char*>(packet->data), static_cast<std::size_t>(packet->size)}});
            av_packet_unref(packet.get());
        }
    }
};
