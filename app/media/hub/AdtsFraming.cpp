#include "app/media/hub/AdtsFraming.h"

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

std::string takeWritten(AVFormatContext& context) {
    std::uint8_t* bytes = nullptr;
    const int size = avio_close_dyn_buf(context.pb, &bytes);
    context.pb = nullptr;
    std::string written(reinterpret_cast<const char*>(bytes), static_cast<std::size_t>(size));
    av_free(bytes);
    return written;
}

} // namespace

AdtsFraming::~AdtsFraming() {
    avformat_free_context(m_context);
}

void AdtsFraming::open(const AVCodecParameters& sound) {
    if (sound.codec_id != AV_CODEC_ID_AAC || sound.extradata_size == 0 ||
        avformat_alloc_output_context2(&m_context, nullptr, "adts", nullptr) < 0)
        return;
    AVStream* stream = avformat_new_stream(m_context, nullptr);
    avcodec_parameters_copy(stream->codecpar, &sound);
    stream->codecpar->codec_tag = 0;
    avio_open_dyn_buf(&m_context->pb);
    const int result = avformat_write_header(m_context, nullptr);
    takeWritten(*m_context);
    if (result >= 0)
        return;
    avformat_free_context(m_context);
    m_context = nullptr;
}

std::string AdtsFraming::wrap(AVPacket& packet) {
    packet.stream_index = 0;
    packet.pts = packet.dts = ++m_count; // the library complains of times that a camera gives twice
    avio_open_dyn_buf(&m_context->pb);
    const int result = av_write_frame(m_context, &packet);
    std::string framed = takeWritten(*m_context);
    return result < 0 ? std::string() : framed;
}
