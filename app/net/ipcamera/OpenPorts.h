#pragma once

#include "app/net/PeerMessage.h"

#include <chrono>
#include <vector>

class WakeEvent;

/// Those of the targets that accept a TCP connection, in the order in which they do. All are tried at once: they should
/// be no more than a few hundred. Blocks until each has answered, for `limit` at most, or until `cancel` is set.
std::vector<PeerAddress> findOpenPorts(const std::vector<PeerAddress>& targets, std::chrono::milliseconds limit,
                                       const WakeEvent& cancel);
