#pragma once

#include <chrono>
#include <stop_token>
#include <string>

/// Where a camera is reached from the internet. Without a port it isn't.
struct PublicAddress {
    std::string ip;
    int port = -1;
};

/// Has the home's router forward a free port to a camera. Blocks for `limit` at most, or until `stop` is requested.
PublicAddress forwardPort(const std::string& cameraIp, int cameraPort, std::chrono::milliseconds limit,
                          const std::stop_token& stop);
