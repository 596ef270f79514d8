#include "app/media/hub/CameraInput.h"

#include "app/foundation/LoggedAddress.h"
#include "app/foundation/StreamProbe.h"
#include "app/media/player/MediaLog.h"
#include "app/media/serving/FeedThread.h"
#include "app/net/StreamAddress.h"
#include "app/net/account/AccountRecords.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <cstdint>
#include <limits>
#include <utility>

extern "C" {
#include <libavcodec/bsf.h>
#include <libavformat/avformat.h>
}

namespace {

/// Longer for the first: it may take a second way of transport, and FFmpeg examines up to 30 seconds of a slow camera.
constexpr std::chrono::seconds FIRST_PICTURE_TIME{45};
constexpr std::chrono::seconds NEXT_PICTURE_TIME{10};

struct Option {
    const char* name;
    const char* value;
};

constexpr Option NETWORK_OPTIONS[] = {
    {"protocol_whitelist", NETWORK_PROTOCOLS},
    {"probesize", "38000"}, // bytes; small, so that the picture comes soon
    {"timeout", "5000000"}, // microseconds
    {"min_port", "25000"},
    {"max_port", "40000"},
};

// Real containers only: a playlist would have any file of this machine read into the recording.
constexpr Option CLIP_OPTIONS[] = {
    {"protocol_whitelist", "file"},
    {"format_whitelist", "mov,avi,matroska,mpegts,mpeg,flv,asf,h264,hevc,mjpeg,jpeg_pipe"},
};

std::uint32_t findTag(AVCodecID codec, const AVCodecTag* mp4Codes, const AVCodecTag* riffCodes) {
    const AVCodecTag* const codes[] = {mp4Codes, riffCodes, nullptr};
    return av_codec_get_tag(codes, codec);
}

std::string getExtradata(const AVCodecParameters& stream) {
    return {reinterpret_cast<const char*>(stream.extradata), static_cast<std::size_t>(stream.extradata_size)};
}

/// In its stream's unit, or AV_NOPTS_VALUE.
std::int64_t getTime(const AVPacket& packet) {
    return packet.pts != AV_NOPTS_VALUE ? packet.pts : packet.dts;
}

bool hasTime(const AVPacket& packet) {
    return getTime(packet) != AV_NOPTS_VALUE;
}

/// Sound may begin a little before the pictures, at a time below 0.
std::uint32_t toMilliseconds(std::int64_t time, AVRational timeBase) {
    return static_cast<std::uint32_t>(std::clamp<std::int64_t>(av_rescale_q(time, timeBase, {1, 1000}), 0,
                                                               std::numeric_limits<std::uint32_t>::max()));
}

} // namespace

bool hasHubStream(const CameraRecord& camera) {
    return !camera.ipAddress.empty() && camera.parameters.hubId >= 1;
}

std::string hubCameraUrl(const CameraRecord& camera) {
    return "rtsp://" + encodeCredentials(camera.username, camera.password) +
           placeOnCamera(camera.ipAddress, camera.rtspPort, camera.parameters.videoAddress);
}

CameraInput::~CameraInput() {
    m_deadline = Clock::time_point::max(); // or the camera wouldn't be told, and might keep our place taken
    av_bsf_free(&m_startCodes);
    avformat_close_input(&m_context);
}

CameraInput::Result CameraInput::open(const std::string& place, Source source) {
    m_isCamera = source == Source::NETWORK;
    m_deadline = Clock::now() + FIRST_PICTURE_TIME;
    int result = connect(place, source);
    if (result >= 0)
        result = avformat_find_stream_info(m_context, nullptr);
    if (result >= 0 && !mayGoOn()) // what was found until then counts as a success
        result = AVERROR_EXIT;
    if (result < 0) {
        engine::log("Could not open input url '%s': %s", hideCredentials(place).c_str(),
                    describeMediaError(result).c_str());
        return Result::UNREADABLE;
    }
    for (unsigned i = 0; i < m_context->nb_streams; ++i) {
        const AVMediaType type = m_context->streams[i]->codecpar->codec_type;
        if (type == AVMEDIA_TYPE_VIDEO)
            m_video = static_cast<int>(i);
        else if (type == AVMEDIA_TYPE_AUDIO)
            m_audio = static_cast<int>(i);
    }
    if (m_video < 0)
        return Result::NO_PICTURES;
    openVideo(*m_context->streams[m_video]->codecpar);
    if (m_audio >= 0)
        openAudio(*m_context->streams[m_audio]->codecpar);
    m_lastReturn = Clock::now();
    return Result::OPEN;
}

bool CameraInput::mayGoOn() const {
    return m_thread.isWanted() && (!m_isCamera || Clock::now() < m_deadline);
}

int CameraInput::connect(const std::string& place, Source source) {
    m_context = avformat_alloc_context();
    m_context->interrupt_callback = {
        [](void* input) { return static_cast<int>(!static_cast<const CameraInput*>(input)->mayGoOn()); }, this};
    AVDictionary* options = nullptr;
    const auto set = [&options](const Option& option) { av_dict_set(&options, option.name, option.value, 0); };
    if (source == Source::NETWORK)
        std::ranges::for_each(NETWORK_OPTIONS, set);
    else
        std::ranges::for_each(CLIP_OPTIONS, set);
    const int result = avformat_open_input(&m_context, place.c_str(), nullptr, &options); // frees it when it fails
    av_dict_free(&options);
    return result;
}

void CameraInput::openVideo(const AVCodecParameters& video) {
    m_header.videoCodec = findTag(video.codec_id, avformat_get_mov_video_tags(), avformat_get_riff_video_tags());
    m_header.width = static_cast<std::uint16_t>(video.width);
    m_header.height = static_cast<std::uint16_t>(video.height);
    m_header.videoExtradata = getExtradata(video);
    const char* filter = nullptr;
    if (video.codec_id == AV_CODEC_ID_H264)
        filter = "h264_mp4toannexb";
    else if (video.codec_id == AV_CODEC_ID_HEVC)
        filter = "hevc_mp4toannexb";
    if (!filter || av_bsf_alloc(av_bsf_get_by_name(filter), &m_startCodes) < 0)
        return;
    avcodec_parameters_copy(m_startCodes->par_in, &video);
    if (av_bsf_init(m_startCodes) < 0)
        av_bsf_free(&m_startCodes);
    else
        m_header.videoExtradata = getExtradata(*m_startCodes->par_out);
}

void CameraInput::openAudio(const AVCodecParameters& audio) {
    m_header.audioCodec = findTag(audio.codec_id, avformat_get_mov_audio_tags(), avformat_get_riff_audio_tags());
    m_header.channels = static_cast<std::uint8_t>(audio.ch_layout.nb_channels);
    m_header.sampleRate = static_cast<std::uint32_t>(audio.sample_rate);
    m_header.audioExtradata = getExtradata(audio);
    m_adts.open(audio);
}

bool CameraInput::read(StreamFrame& frame) {
    constexpr int PAUSE = 10; // milliseconds
    m_deadline += Clock::now() - m_lastReturn;
    while (mayGoOn()) {
        const int result = readPacket();
        if (result == AVERROR(EAGAIN)) {
            m_thread.pause(PAUSE);
            continue;
        }
        if (result < 0)
            return false;
        const bool isUsable = convert(*m_packet, frame);
        av_packet_unref(m_packet.get());
        if (!isUsable)
            continue;
        m_lastReturn = Clock::now();
        if (m_isCamera) {
            const auto arrival = std::chrono::duration_cast<std::chrono::milliseconds>(m_lastReturn.time_since_epoch());
            frame.timestamp = m_clock.follow(frame.isAudio(), frame.timestamp, arrival.count());
        }
        if (!frame.isAudio() && mayGoOn()) // breaking off brings out a last picture that was held back
            m_deadline = m_lastReturn + NEXT_PICTURE_TIME;
        return true;
    }
    return false;
}

/// Pictures get the times that FFmpeg doesn't know: those of a clip that is nothing but pictures, and that of a
/// camera's first one.
int CameraInput::readPacket() {
    if (hasTime(*m_held)) {
        std::swap(m_packet, m_held);
        return 0;
    }
    const int result = av_read_frame(m_context, m_packet.get());
    if (result < 0 || m_packet->stream_index != m_video)
        return result;
    if (!m_isCamera) {
        if (!hasTime(*m_packet))
            m_packet->dts = m_end;
        m_end = getTime(*m_packet) + m_packet->duration;
    } else if (!hasTime(*m_packet)) {
        std::swap(m_packet, m_held); // until the next one tells its time
    } else if (m_held->data) {
        m_held->dts = getTime(*m_packet) - m_held->duration;
        std::swap(m_packet, m_held);
    }
    return result;
}

bool CameraInput::convert(AVPacket& packet, StreamFrame& frame) {
    const bool isVideo = packet.stream_index == m_video;
    if ((!isVideo && packet.stream_index != m_audio) || !hasTime(packet))
        return false;
    frame.timestamp = toMilliseconds(getTime(packet), m_context->streams[packet.stream_index]->time_base);
    if (isVideo && m_startCodes &&
        (av_bsf_send_packet(m_startCodes, &packet) < 0 || av_bsf_receive_packet(m_startCodes, &packet) < 0))
        return false;
    if (!isVideo)
        frame.type = StreamFrame::AUDIO;
    else
        frame.type = packet.flags & AV_PKT_FLAG_KEY ? StreamFrame::KEY_FRAME : StreamFrame::VIDEO;
    if (!isVideo && m_adts.isOpen())
        frame.payload = m_adts.wrap(packet);
    else
        frame.payload.assign(reinterpret_cast<const char*>(packet.data), static_cast<std::size_t>(packet.size));
    return !frame.payload.empty();
}
