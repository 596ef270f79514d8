#include "app/media/player/PageStreamInput.h"

#include "app/media/format/StreamHeader.h"
#include "app/media/player/PageLink.h"
#include "app/media/player/PlayerPage.h"

#include <cstring>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

constexpr int VIDEO_INDEX = 0;
constexpr int AUDIO_INDEX = 1;

/// Nothing when no decoder is known by that code.
std::optional<PlayerInput::Stream> describe(int index, std::uint32_t codec, const AVCodecTag* mp4Codes,
                                            const AVCodecTag* riffCodes, std::uint16_t rate,
                                            const std::string& extradata) {
    const AVCodecTag* const codes[] = {mp4Codes, riffCodes, nullptr};
    const AVCodecID id = codec == 0 ? AV_CODEC_ID_NONE : av_codec_get_id(codes, codec); // 0 would be raw pictures
    if (id == AV_CODEC_ID_NONE)
        return std::nullopt;

    PlayerInput::Stream stream{index, {1, rate}, 0, CodecParametersPointer(avcodec_parameters_alloc())};
    stream.codec->codec_type = index == VIDEO_INDEX ? AVMEDIA_TYPE_VIDEO : AVMEDIA_TYPE_AUDIO;
    stream.codec->codec_id = id;
    if (!extradata.empty()) {
        stream.codec->extradata =
            static_cast<std::uint8_t*>(av_mallocz(extradata.size() + AV_INPUT_BUFFER_PADDING_SIZE));
        std::memcpy(stream.codec->extradata, extradata.data(), extradata.size());
        stream.codec->extradata_size = static_cast<int>(extradata.size());
    }
    return stream;
}

} // namespace

PageStreamInput::PageStreamInput(PageLink& page) : m_page(page) {}

bool PageStreamInput::open() {
    std::shared_ptr<const StreamHeader> header;
    m_page.call([&header](PlayerPage& page) { header = page.getStreamHeader(); });
    if (!header)
        return false;

    m_video = describe(VIDEO_INDEX, header->videoCodec, avformat_get_mov_video_tags(), avformat_get_riff_video_tags(),
                       header->rate, header->videoExtradata);
    if (m_video) {
        m_video->codec->width = header->width;
        m_video->codec->height = header->height;
        m_video->codec->format = AV_PIX_FMT_YUV420P;
    }
    m_audio = describe(AUDIO_INDEX, header->audioCodec, avformat_get_mov_audio_tags(), avformat_get_riff_audio_tags(),
                       header->rate, header->audioExtradata);
    if (m_audio) {
        m_audio->codec->sample_rate = static_cast<int>(header->sampleRate);
        av_channel_layout_default(&m_audio->codec->ch_layout, header->channels);
        m_audio->codec->bits_per_coded_sample = 16;
    }
    return m_video || m_audio;
}

PlayerInput::Result PageStreamInput::read(AVPacket& packet) {
    std::optional<StreamFrame> frame;
    m_page.call([&](PlayerPage& page) { frame = page.popStreamFrame(m_page.getStop()); });
    if (!frame || av_new_packet(&packet, static_cast<int>(frame->payload.size())) < 0)
        return Result::CLOSED;
    std::memcpy(packet.data, frame->payload.data(), frame->payload.size());
    packet.pts = packet.dts = frame->timestamp;
    packet.stream_index = frame->isAudio() ? AUDIO_INDEX : VIDEO_INDEX;
    packet.flags = frame->isKeyFrame() ? AV_PKT_FLAG_KEY : 0;
    return Result::PACKET;
}
