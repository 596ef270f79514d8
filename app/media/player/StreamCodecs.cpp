#include "app/media/player/StreamCodecs.h"

#include "app/media/format/StreamFrame.h"
#include "app/media/format/StreamHeader.h"

#include <cstring>
#include <utility>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

CodecParametersPointer describe(AVMediaType type, std::uint32_t codec, const AVCodecTag* mp4Codes,
                                const AVCodecTag* riffCodes, const std::string& extradata) {
    const AVCodecTag* const codes[] = {mp4Codes, riffCodes, nullptr};
    const AVCodecID id = codec == 0 ? AV_CODEC_ID_NONE : av_codec_get_id(codes, codec); // 0 would be raw pictures
    if (id == AV_CODEC_ID_NONE)
        return nullptr;

    CodecParametersPointer parameters(avcodec_parameters_alloc());
    parameters->codec_type = type;
    parameters->codec_id = id;
    if (!extradata.empty()) {
        parameters->extradata = static_cast<std::uint8_t*>(av_mallocz(extradata.size() + AV_INPUT_BUFFER_PADDING_SIZE));
        std::memcpy(parameters->extradata, extradata.data(), extradata.size());
        parameters->extradata_size = static_cast<int>(extradata.size());
    }
    return parameters;
}

} // namespace

CodecParametersPointer describeVideo(const StreamHeader& header) {
    CodecParametersPointer video = describe(AVMEDIA_TYPE_VIDEO, header.videoCodec, avformat_get_mov_video_tags(),
                                            avformat_get_riff_video_tags(), header.videoExtradata);
    if (video) {
        video->width = header.width;
        video->height = header.height;
        video->format = AV_PIX_FMT_YUV420P;
    }
    return video;
}

CodecParametersPointer describeAudio(const StreamHeader& header) {
    CodecParametersPointer audio = describe(AVMEDIA_TYPE_AUDIO, header.audioCodec, avformat_get_mov_audio_tags(),
                                            avformat_get_riff_audio_tags(), header.audioExtradata);
    if (audio) {
        audio->sample_rate = static_cast<int>(header.sampleRate);
        av_channel_layout_default(&audio->ch_layout, header.channels);
        audio->bits_per_coded_sample = 16;
    }
    return audio;
}

CodecPointer createDecoder(const AVCodecParameters& parameters) {
    const AVCodec* const codec = avcodec_find_decoder(parameters.codec_id);
    if (!codec)
        return nullptr;
    CodecPointer decoder(avcodec_alloc_context3(codec));
    return avcodec_parameters_to_context(decoder.get(), &parameters) >= 0 ? std::move(decoder) : nullptr;
}

bool fillPacket(AVPacket& packet, const StreamFrame& frame) {
    if (av_new_packet(&packet, static_cast<int>(frame.payload.size())) < 0)
        return false;
    std::memcpy(packet.data, frame.payload.data(), frame.payload.size());
    packet.pts = packet.dts = frame.timestamp;
    packet.stream_index = frame.isAudio() ? 1 : 0;
    packet.flags = frame.isKeyFrame() ? AV_PKT_FLAG_KEY : 0;
    return true;
}
