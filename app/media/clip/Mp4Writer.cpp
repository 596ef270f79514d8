#include "app/media/clip/Mp4Writer.h"

#include "app/media/player/MediaLog.h"
#include "app/media/player/MediaPointers.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <cstring>

extern "C" {
#include <libavformat/avformat.h>
#include <libavutil/time.h>
}

namespace {

constexpr AVRational MICROSECONDS = {1, AV_TIME_BASE};

void skipAdtsHeader(AVPacket& packet) {
    constexpr int HEADER_SIZE = 7;
    if (packet.size < HEADER_SIZE || packet.data[0] != 0xFF || packet.data[1] < 0xF0)
        return;
    packet.data += HEADER_SIZE;
    packet.size -= HEADER_SIZE;
}

/// Phones call their sound "main profile" where it has the low one. That matters to other players.
void correctProfile(AVCodecParameters& codec) {
    if (codec.codec_id == AV_CODEC_ID_AAC && codec.extradata_size == 2 && codec.extradata[0] == 0x0D &&
        codec.extradata[1] == 0x88)
        codec.extradata[0] = 0x15;
}

} // namespace

Mp4Writer::Mp4Writer(const std::string& path, const PlayedStream& video, const PlayedStream* audio, Clock clock,
                     bool isOverturned)
    : m_clock(clock) {
    if (avformat_alloc_output_context2(&m_context, nullptr, "mp4", path.c_str()) < 0)
        return;
    addTrack(m_video, video);
    if (isOverturned)
        turnPictures();
    // Such files have no room for what telephones and some cameras speak.
    if (audio && avformat_query_codec(m_context->oformat, audio->codec->codec_id, FF_COMPLIANCE_NORMAL) == 1)
        addTrack(m_audio, *audio);
    open(path);
}

Mp4Writer::~Mp4Writer() {
    close();
}

void Mp4Writer::addTrack(Track& track, const PlayedStream& source) {
    track.index = source.index;
    track.timeBase = source.timeBase;
    track.stream = avformat_new_stream(m_context, nullptr);
    track.stream->time_base = source.timeBase;
    avcodec_parameters_copy(track.stream->codecpar, source.codec);
    track.stream->codecpar->codec_tag = 0; // the file's own
    correctProfile(*track.stream->codecpar);
}

/// By half a turn, which leads out of the film's frame, and back by the picture's size.
void Mp4Writer::turnPictures() {
    constexpr std::int32_t ONE = 1 << 16;
    AVCodecParameters& codec = *m_video.stream->codecpar;
    const std::int32_t matrix[] = {-ONE, 0, 0, 0, -ONE, 0, codec.width << 16, codec.height << 16, 1 << 30};
#if LIBAVCODEC_VERSION_MAJOR < 61
    if (std::uint8_t* place = av_stream_new_side_data(m_video.stream, AV_PKT_DATA_DISPLAYMATRIX, sizeof matrix))
        std::memcpy(place, matrix, sizeof matrix);
#else // newer ones keep such data with the codec
    if (const AVPacketSideData* turn = av_packet_side_data_new(&codec.coded_side_data, &codec.nb_coded_side_data,
                                                               AV_PKT_DATA_DISPLAYMATRIX, sizeof matrix, 0))
        std::memcpy(turn->data, matrix, sizeof matrix);
#endif
}

void Mp4Writer::open(const std::string& path) {
    int result = avio_open(&m_context->pb, path.c_str(), AVIO_FLAG_WRITE);
    if (result >= 0)
        result = avformat_write_header(m_context, nullptr);
    if (result >= 0)
        return;
    m_hasFilledDisk = result == AVERROR(ENOSPC);
    engine::log("Can't write %s: %s", path.c_str(), describeMediaError(result).c_str());
    avio_closep(&m_context->pb);
    avformat_free_context(m_context);
    m_context = nullptr;
}

void Mp4Writer::write(const AVPacket& packet) {
    if (!m_context || packet.pts == AV_NOPTS_VALUE || packet.pts <= 0)
        return;
    if (m_begin == 0) {
        if (packet.stream_index != m_video.index || !(packet.flags & AV_PKT_FLAG_KEY))
            return;
        begin(packet);
    }
    const bool isSound = m_audio.stream && packet.stream_index == m_audio.index;
    if (!isSound && packet.stream_index != m_video.index)
        return;
    Track& track = isSound ? m_audio : m_video;
    const PacketPointer copy(av_packet_clone(&packet));
    setTime(*copy, track);
    if (isSound && track.stream->codecpar->codec_id == AV_CODEC_ID_AAC)
        skipAdtsHeader(*copy);
    copy->stream_index = track.stream->index;
    if (av_interleaved_write_frame(m_context, copy.get()) >= 0)
        ++m_packets;
}

void Mp4Writer::begin(const AVPacket& keyFrame) {
    m_begin = av_gettime_relative();
    for (Track* track : {&m_video, &m_audio})
        if (track->stream)
            track->start = av_rescale_q(keyFrame.pts, m_video.timeBase, track->stream->time_base);
}

void Mp4Writer::setTime(AVPacket& packet, Track& track) const {
    const AVRational unit = track.stream->time_base; // which the header has changed
    if (m_clock == Clock::OF_WRITING) {
        packet.pts = packet.dts = av_rescale_q(av_gettime_relative() - m_begin, MICROSECONDS, unit);
    } else {
        const std::int64_t decoded = packet.dts == AV_NOPTS_VALUE ? packet.pts : packet.dts;
        packet.pts = av_rescale_q(packet.pts, track.timeBase, unit) - track.start;
        packet.dts = av_rescale_q(decoded, track.timeBase, unit) - track.start;
    }
    // The file takes no packet that isn't later than the one before.
    if (packet.dts <= track.lastTime)
        packet.dts = track.lastTime + 1;
    packet.pts = std::max(packet.pts, packet.dts);
    track.lastTime = packet.dts;
    packet.duration = av_rescale_q(packet.duration, track.timeBase, unit);
}

std::int64_t Mp4Writer::close() {
    if (!m_context)
        return 0;
    const int trailer = av_write_trailer(m_context);
    const int file = m_context->pb->error;
    const int end = avio_closep(&m_context->pb);
    avformat_free_context(m_context);
    m_context = nullptr;
    m_hasFilledDisk = file == AVERROR(ENOSPC) || end == AVERROR(ENOSPC);
    return trailer >= 0 && file >= 0 && end >= 0 ? m_packets : 0;
}
