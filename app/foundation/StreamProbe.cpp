#include "app/foundation/StreamProbe.h"

#include <chrono>

extern "C" {
#include <libavformat/avformat.h>
}

namespace {

using Clock = std::chrono::steady_clock;

struct Patience {
    Clock::time_point deadline;
    const std::stop_token& stop;
};

int isOver(void* opaque) {
    const Patience& patience = *static_cast<const Patience*>(opaque);
    return patience.stop.stop_requested() || Clock::now() >= patience.deadline;
}

} // namespace

int openStreamProbe(const std::string& url, const std::stop_token& stop) {
    AVFormatContext* context = avformat_alloc_context();
    if (!context)
        return 0;
    // The time-outs below hold for one read each; a peer that trickles bytes would keep the open going.
    Patience patience{Clock::now() + std::chrono::seconds(5), stop};
    context->interrupt_callback = {isOver, &patience};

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
