#pragma once

#include "app/net/FrameFormat.h"

#include <string>

/// A frame's body for the log: on one line, with the values of passwords, tokens and keys replaced, and users' names,
/// e-mail addresses and phone numbers too. Bodies that are encrypted for the server alone, and those that aren't JSON,
/// are left out.
std::string loggedBody(const std::string& body, FrameEncryption encryption);
