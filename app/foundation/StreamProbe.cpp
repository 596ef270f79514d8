#include "app/foundation/StreamProbe.h"

#include <chrono>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

using Clock = std::chrono::steady_clock;

// The addresses come from the service's camera list, which must not reach the machine's own files.
constexpr char NETWORK_PROTOCOLS[] =
    "rtsp,rtsps,rtp,srtp,udp,tcp,tls,http,https,httpproxy,crypto,rtmp,rtmps,rtmpt,mmsh,mmst";

int deadlinePassed(void* deadline) {
    return Clock::now() >= *static_cast<const Clock::time_point*>(deadline);
}

} // namespace

int openStreamProbe(const std::string& url) {
    AVFormatContext* context = avformat_alloc_context();
    if (!context)
        return 0;
    // The time-outs below hold for one read each; a peer that trickles bytes would keep the open going.
    Clock::time_point deadline = Clock::now() + std::chrono::seconds(5);
    context->interrupt_callback = {deadlinePassed, &deadline};

    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", NETWORK_PROTOCOLS, 0);
    av_dict_set(&options, "probesize", "38000", 0);
    av_dict_set(&options, "timeout", "1000000", 0); // microseconds, like the next
    av_dict_set(&options, "rw_timeout", "1000000", 0);
    const bool opened = avformat_open_input(&context, url.c_str(), nullptr, &options) == 0;
    av_dict_free(&options);
    avformat_close_input(&context); // A failed open has freed the context already.
    return opened ? 1 : 0;
}
