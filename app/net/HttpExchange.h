#pragma once

#include <chrono>
#include <cstdint>
#include <string>

class WakeEvent;

/// Sends a whole HTTP request to a device in the local network and gives its reply (see HttpReply), or as much of it as
/// has come by `end` or until `cancel` was set. Empty without an answer. Blocks.
std::string exchangeHttp(const std::string& host, std::uint16_t port, const std::string& request,
                         std::chrono::steady_clock::time_point end, const WakeEvent& cancel);

/// Whether the reply's status is 200.
bool isHttpSuccess(const std::string& reply);
