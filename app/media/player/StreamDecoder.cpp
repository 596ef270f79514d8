#include "app/media/player/StreamDecoder.h"

#include "app/media/player/StreamCodecs.h"

#include <limits>

StreamDecoder::StreamDecoder(PacketQueues& packets, PacketQueues::Kind kind)
    : m_packets(packets),
      m_kind(kind),
      m_frame(av_frame_alloc()) {}

bool StreamDecoder::open(const PlayerInput::Stream& stream) {
    m_codec = createDecoder(*stream.codec);
    if (!m_codec)
        return false;
    m_codec->pkt_timebase = stream.timeBase;
    m_codec->thread_count = 0; // one for each processor
    // Threads that decode whole pictures would hold back one picture each.
    m_codec->thread_type = FF_THREAD_SLICE;
    if (avcodec_open2(m_codec.get(), nullptr, nullptr) < 0)
        return false;
    m_packets.open(m_kind);
    return true;
}

const AVFrame* StreamDecoder::next(const std::stop_token& stop) {
    while (!stop.stop_requested()) {
        const int result = avcodec_receive_frame(m_codec.get(), m_frame.get());
        if (result >= 0)
            return m_frame.get();
        if (result == AVERROR_EOF)
            avcodec_flush_buffers(m_codec.get()); // the stream may yet go on
        const auto packet = m_packets.take(m_kind, stop);
        if (packet)
            avcodec_send_packet(m_codec.get(), packet->get()); // a damaged packet is passed over
    }
    return nullptr;
}

double StreamDecoder::getTime(const AVFrame& frame) const {
    if (frame.best_effort_timestamp == AV_NOPTS_VALUE)
        return std::numeric_limits<double>::quiet_NaN();
    return static_cast<double>(frame.best_effort_timestamp) * av_q2d(m_codec->pkt_timebase);
}
