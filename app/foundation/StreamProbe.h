#pragma once

#include <stop_token>
#include <string>

/// The ways to a camera's stream. Its address comes from the service's camera list, which must not reach the machine's
/// own files. The value of FFmpeg's option "protocol_whitelist".
inline constexpr char NETWORK_PROTOCOLS[] =
    "rtsp,rtsps,rtp,srtp,udp,tcp,tls,http,https,httpproxy,crypto,rtmp,rtmps,rtmpt,mmsh,mmst";

/// 1 when the network stream at `url` opens, else 0. Blocks for up to about five seconds, or until `stop` is requested:
/// not for the main thread.
int openStreamProbe(const std::string& url, const std::stop_token& stop = {});
