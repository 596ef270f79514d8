#include "app/media/sound/CAACDecoder.h"

#include <algorithm>
#include <cmath>
#include <cstring>

CAACDecoder::CAACDecoder()
    : m_codec(avcodec_alloc_context3(avcodec_find_decoder(AV_CODEC_ID_AAC))),
      m_frame(av_frame_alloc()) {
    avcodec_open2(m_codec.get(), m_codec->codec, nullptr);
}

std::vector<std::int16_t> CAACDecoder::decode(const std::string& frame) {
    const PacketPointer packet(av_packet_alloc());
    if (frame.empty() || av_new_packet(packet.get(), static_cast<int>(frame.size())) < 0)
        return {};
    std::memcpy(packet->data, frame.data(), frame.size());
    avcodec_send_packet(m_codec.get(), packet.get());

    std::vector<std::int16_t> samples;
    while (avcodec_receive_frame(m_codec.get(), m_frame.get()) >= 0) {
        const auto* plane = reinterpret_cast<const float*>(m_frame->extended_data[0]); // this decoder gives floats
        for (int i = 0; i < m_frame->nb_samples; ++i)
            samples.push_back(static_cast<std::int16_t>(std::lround(std::clamp(plane[i], -1.0F, 1.0F) * 32'767)));
    }
    return samples;
}
