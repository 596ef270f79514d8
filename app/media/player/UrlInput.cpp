#include "app/media/player/UrlInput.h"

#include "app/foundation/LoggedAddress.h"
#include "app/foundation/StreamProbe.h"
#include "app/media/player/MediaLog.h"
#include "app/net/HostResolver.h"
#include "app/net/WakeEvent.h"
#include "engine/core/Log.h"

#include <curl/curl.h>
#include <string_view>
#include <thread>
#include <utility>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

constexpr int LOOK_UP_MILLISECONDS = 4000;
constexpr char SOCKET_TIME_OUT[] = "4000000"; // microseconds
// Small, so that the picture comes soon: bytes to find the format, and to analyse the streams
constexpr char PROBE_SIZE[] = "38000";
constexpr int ANALYSIS_SIZE = 10'240;

std::string getHost(const std::string& url) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parts(curl_url(), curl_url_cleanup);
    char* text = nullptr;
    if (curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), CURLU_NON_SUPPORT_SCHEME) != CURLUE_OK ||
        curl_url_get(parts.get(), CURLUPART_HOST, &text, 0) != CURLUE_OK)
        return {};
    std::string host = text;
    curl_free(text);
    if (host.starts_with('[')) // IPv6
        host = host.substr(1, host.size() - 2);
    return host;
}

} // namespace

UrlInput::UrlInput(const std::string& url, PlayerSeconds longestSilence, std::shared_future<void> predecessor,
                   const std::stop_token& stop)
    : m_url(url),
      m_longestSilence(longestSilence),
      m_predecessor(std::move(predecessor)),
      m_stop(stop) {}

UrlInput::~UrlInput() {
    avformat_close_input(&m_context);
}

bool UrlInput::open() {
    const std::string shownUrl = hideCredentials(m_url);
    engine::log("open video by local: %s ", shownUrl.c_str());
    if (m_predecessor.valid())
        m_predecessor.wait();
    if (!findHost())
        return false;

    const bool isRtsp = m_url.starts_with("rtsp");
    int result = connect(isRtsp ? "tcp" : nullptr);
    if (result < 0 && isRtsp && !m_stop.stop_requested())
        result = connect("udp");
    if (result >= 0) {
        // What this reads plays too (no "nobuffer"): it begins with a key frame, and the next may be seconds away.
        m_context->probesize = ANALYSIS_SIZE;
        result = avformat_find_stream_info(m_context, nullptr);
    }
    if (result < 0) {
        engine::log("%s: %s", shownUrl.c_str(), describeMediaError(result).c_str());
        return false;
    }
    findStreams();
    return m_video || m_audio;
}

/// FFmpeg can't be stopped while it looks up a name.
bool UrlInput::findHost() const {
    WakeEvent stopped;
    const std::stop_callback onStop(m_stop, [&stopped] { stopped.set(); });
    const std::string host = getHost(m_url);
    return !host.empty() && !resolveHost(host, 0, LOOK_UP_MILLISECONDS, stopped).empty();
}

int UrlInput::connect(const char* transport) {
    m_lastNews = playerNow();
    m_context = avformat_alloc_context();
    m_context->interrupt_callback = {
        [](void* input) { return static_cast<int>(static_cast<const UrlInput*>(input)->isGivenUp()); }, this};

    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", NETWORK_PROTOCOLS, 0);
    av_dict_set(&options, "timeout", SOCKET_TIME_OUT, 0);
    av_dict_set(&options, "probesize", PROBE_SIZE, 0);
    if (transport)
        av_dict_set(&options, "rtsp_transport", transport, 0);
    int result = avformat_open_input(&m_context, m_url.c_str(), nullptr, &options); // frees the context when it fails
    if (const AVDictionaryEntry* left = av_dict_get(options, "", nullptr, AV_DICT_IGNORE_SUFFIX); left && result >= 0) {
        engine::log("Option %s not found.", left->key);
        avformat_close_input(&m_context);
        result = AVERROR_OPTION_NOT_FOUND;
    }
    av_dict_free(&options);
    return result;
}

void UrlInput::findStreams() {
    const int video = av_find_best_stream(m_context, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
    const int audio = av_find_best_stream(m_context, AVMEDIA_TYPE_AUDIO, -1, video, nullptr, 0);
    m_video = describe(video);
    m_audio = describe(audio);
    for (unsigned i = 0; i < m_context->nb_streams; ++i)
        if (std::cmp_not_equal(i, video) && std::cmp_not_equal(i, audio))
            m_context->streams[i]->discard = AVDISCARD_ALL;

    const std::string_view format = m_context->iformat->name;
    m_realtime = format == "rtsp" || format == "rtp" || format == "sdp" || m_url.starts_with("rtp:") ||
                 m_url.starts_with("udp:");
}

std::optional<PlayerInput::Stream> UrlInput::describe(int index) const {
    if (index < 0)
        return std::nullopt;
    AVStream* stream = m_context->streams[index];
    const AVRational frameRate = av_guess_frame_rate(m_context, stream, nullptr);
    Stream description{index, stream->time_base, frameRate.num > 0 ? av_q2d(av_inv_q(frameRate)) : 0,
                       CodecParametersPointer(avcodec_parameters_alloc())};
    avcodec_parameters_copy(description.codec.get(), stream->codecpar);
    return description;
}

bool UrlInput::isGivenUp() const {
    return m_stop.stop_requested() || playerNow() - m_lastNews > m_longestSilence;
}

PlayerInput::Result UrlInput::read(AVPacket& packet) {
    while (!isGivenUp()) {
        const int result = av_read_frame(m_context, &packet);
        if (result >= 0) {
            m_lastNews = playerNow();
            m_atEnd = false;
            return Result::PACKET;
        }
        const AVIOContext* bytes = m_context->pb; // RTSP has none
        if (!m_atEnd && (result == AVERROR_EOF || (bytes && bytes->eof_reached))) {
            m_atEnd = true;
            return Result::END_OF_STREAM;
        }
        if (bytes && bytes->error)
            break;
        std::this_thread::sleep_for(std::chrono::milliseconds(10)); // the camera may come back
    }
    return Result::CLOSED;
}
