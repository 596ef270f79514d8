#pragma once

#include "app/net/FrameFormat.h"

#include <cstdint>
#include <string>

/// A frame from this client with the keys of the current session, ready to travel on any of its connections. Empty when
/// the body can't be encrypted. Any thread.
std::string buildSessionFrame(std::uint32_t sequence, FrameCommand command, FrameType type, const std::string& body,
                              FrameEncryption encryption, int destination);
