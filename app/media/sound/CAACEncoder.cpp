#include "app/media/sound/CAACEncoder.h"

#include "app/media/player/MediaLog.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int BIT_RATE = 24'000;

/// As ADTS numbers them.
constexpr int SAMPLE_RATES[] = {96'000, 88'200, 64'000, 48'000, 44'100, 32'000, 24'000,
                                22'050, 16'000, 12'000, 11'025, 8'000,  7'350};

} // namespace

bool CAACEncoder::open(int sampleRate, int channels, Framing framing) {
    logMediaErrors(); // nothing less
    m_framing = framing;
    m_codec.reset();
    if (std::ranges::find(SAMPLE_RATES, sampleRate) == std::end(SAMPLE_RATES))
        return false;
    CodecPointer codec(avcodec_alloc_context3(avcodec_find_encoder(AV_CODEC_ID_AAC)));
    codec->sample_rate = sampleRate;
    av_channel_layout_default(&codec->ch_layout, channels);
    codec->sample_fmt = AV_SAMPLE_FMT_FLTP;
    codec->bit_rate = BIT_RATE;
    if (avcodec_open2(codec.get(), codec->codec, nullptr) < 0)
        return false;

    m_frame.reset(av_frame_alloc());
    m_frame->nb_samples = FRAME_SAMPLES;
    m_frame->format = codec->sample_fmt;
    m_frame->sample_rate = sampleRate;
    av_channel_layout_copy(&m_frame->ch_layout, &codec->ch_layout);
    m_frame->pts = 0;
    m_packet.reset(av_packet_alloc());
    if (av_frame_get_buffer(m_frame.get(), 0) < 0)
        return false;
    m_codec = std::move(codec);
    return true;
}

std::string CAACEncoder::encode(std::span<const std::int16_t> samples) {
    if (!m_codec || av_frame_make_writable(m_frame.get()) < 0)
        return {};
    constexpr float FULL_SCALE = 32'768;
    const auto channels = static_cast<std::size_t>(m_codec->ch_layout.nb_channels);
    for (std::size_t channel = 0; channel < channels; ++channel) {
        auto* plane = reinterpret_cast<float*>(m_frame->extended_data[channel]);
        for (std::size_t i = 0, next = channel; i < FRAME_SAMPLES; ++i, next += channels)
            plane[i] = next < samples.size() ? static_cast<float>(samples[next]) / FULL_SCALE : 0;
    }
    avcodec_send_frame(m_codec.get(), m_frame.get());
    m_frame->pts += FRAME_SAMPLES;

    std::string result;
    while (avcodec_receive_packet(m_codec.get(), m_packet.get()) >= 0) {
        if (m_framing == Framing::ADTS)
            result += createHeader(m_packet->size);
        result.append(reinterpret_cast<const char*>(m_packet->data), static_cast<std::size_t>(m_packet->size));
        av_packet_unref(m_packet.get());
    }
    return result;
}

std::string CAACEncoder::createHeader(int frameSize) const {
    constexpr int HEADER_SIZE = 7;
    constexpr int LOW_COMPLEXITY = 1;
    const auto rate = static_cast<int>(std::ranges::find(SAMPLE_RATES, m_codec->sample_rate) - SAMPLE_RATES);
    const int channels = m_codec->ch_layout.nb_channels;
    const int length = HEADER_SIZE + frameSize;
    // Without a checksum, and with a buffer of a size that varies.
    const int bytes[HEADER_SIZE] = {0xFF,
                                    0xF1,
                                    LOW_COMPLEXITY << 6 | rate << 2 | channels >> 2,
                                    (channels & 3) << 6 | length >> 11,
                                    length >> 3 & 0xFF,
                                    (length & 7) << 5 | 0x1F,
                                    0xFC};
    std::string header;
    for (const int byte : bytes)
        header += static_cast<char>(byte);
    return header;
}
