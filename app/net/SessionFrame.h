#pragma once

#include <cstdint>
#include <string>

/// A frame from this client with the keys of the current session, ready to travel on any of its connections. Empty when
/// the body can't be encrypted. Any thread.
std::string buildSessionFrame(std::uint32_t sequence, int command, int type, const std::string& body, int encryption,
                              int destination);
