#pragma once

#include "app/net/FrameCommands.h"

#include <functional>

namespace Json {
class Value;
}

// Replies to requests that have left, and that no page waits for any more. The service carries such a request out all
// the same, and this device has to follow. Main thread only.

using LateReplyAction = std::function<void(const Json::Value& reply)>;

/// The action runs if the next reply to that command reports success, and comes before a sign-out or another sign-in.
void expectLateReply(FrameCommand command, const LateReplyAction& action);
/// For when a newer request replaces what that one asked for.
void forgetLateReply(FrameCommand command);
