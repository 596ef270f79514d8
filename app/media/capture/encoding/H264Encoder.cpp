#include "app/media/capture/encoding/H264Encoder.h"

#include "app/media/player/MediaLog.h"
#include "engine/core/Log.h"

extern "C" {
#include <libavutil/opt.h>
}

namespace {

constexpr std::string_view START_CODE("\0\0\1", 3);

/// Whatever lies between start codes; some of these have a further zero in front.
void forEachUnit(std::string_view stream, const H264Encoder::UnitCallback& deliver) {
    std::size_t begin = stream.find(START_CODE);
    while (begin != std::string_view::npos) {
        begin += START_CODE.size();
        const std::size_t end = stream.find(START_CODE, begin);
        std::string_view unit = stream.substr(begin, end == std::string_view::npos ? end : end - begin);
        while (unit.ends_with('\0'))
            unit.remove_suffix(1);
        if (!unit.empty())
            deliver(unit);
        begin = end;
    }
}

} // namespace

bool H264Encoder::open(const Format& format) {
    logMediaErrors();
    close();
    const AVCodec* const encoder = avcodec_find_encoder_by_name("libx264");
    CodecPointer codec(avcodec_alloc_context3(encoder));
    codec->width = format.width;
    codec->height = format.height;
    codec->pix_fmt = AV_PIX_FMT_NV12;
    codec->time_base = {1, format.frameRate};
    codec->framerate = {format.frameRate, 1};
    codec->gop_size = 60 * format.frameRate; // `encode` asks for key frames by the clock
    codec->max_b_frames = 0;
    codec->thread_count = 1;
    m_bitrate = format.bitrate;
    std::swap(m_codec, codec);
    applyBitrate();

    constexpr int FULL_HD = 1080;
    AVDictionary* options = nullptr;
    av_dict_set(&options, "preset", format.height >= FULL_HD ? "ultrafast" : "superfast", 0);
    av_dict_set(&options, "tune", "zerolatency", 0);
    av_dict_set(&options, "profile", "high", 0);
    av_dict_set(&options, "forced-idr", "1", 0);
    // Or each core would make a slice of its own, and each surprise a key frame.
    av_dict_set(&options, "x264-params", "sliced-threads=0:slices=1:scenecut=0", 0);
    const bool isOpen = encoder && avcodec_open2(m_codec.get(), encoder, &options) >= 0;
    av_dict_free(&options);
    if (!isOpen) {
        engine::log("H264Encoder: no pictures of %d x %d", format.width, format.height);
        close();
    }
    m_pictures = 0;
    return isOpen;
}

void H264Encoder::applyBitrate() {
    // The encoder follows a change only when it has a buffer to fill.
    const int bitrate = m_bitrate;
    m_codec->bit_rate = bitrate;
    m_codec->rc_max_rate = bitrate;
    m_codec->rc_buffer_size = bitrate;
}

void H264Encoder::encode(const AVFrame& picture, const UnitCallback& deliver) {
    if (!m_codec || picture.width != m_codec->width || picture.height != m_codec->height)
        return;
    if (m_codec->bit_rate != m_bitrate)
        applyBitrate();

    constexpr std::int64_t KEY_FRAME_INTERVAL = 2'000;
    if (av_frame_ref(m_frame.get(), &picture) < 0)
        return;
    const bool isKeyFrame = m_pictures == 0 || picture.pts - m_lastKeyFrame >= KEY_FRAME_INTERVAL;
    if (isKeyFrame)
        m_lastKeyFrame = picture.pts;
    m_frame->pict_type = isKeyFrame ? AV_PICTURE_TYPE_I : AV_PICTURE_TYPE_NONE;
    m_frame->pts = m_pictures++;
    avcodec_send_frame(m_codec.get(), m_frame.get());
    av_frame_unref(m_frame.get());
    while (avcodec_receive_packet(m_codec.get(), m_packet.get()) >= 0) {
        forEachUnit({reinterpret_cast<const char*>(m_packet->data), static_cast<std::size_t>(m_packet->size)}, deliver);
        av_packet_unref(m_packet.get());
    }
}
