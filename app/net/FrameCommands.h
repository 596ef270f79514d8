#pragma once

#include <cstdint>
#include <string>

/// What a frame to or from a server is about. A reply has its request's command. Servers may send others than these.
enum class FrameCommand : std::uint8_t {
#define COMMAND(code, name) name = code,
#define LOGGED_COMMAND(code, name) name = code,
#include "app/net/FrameCommands.def"
#undef COMMAND
#undef LOGGED_COMMAND
};

/// Whether a granted reply to it begins a session, or goes on with one.
constexpr bool isSignIn(FrameCommand command) {
    return command == FrameCommand::OAUTH_LOGIN || command == FrameCommand::USER_LOGIN ||
           command == FrameCommand::USER_RELOGIN;
}

/// "command" in the body of a CAMERA_CONTROL.
enum CameraControl : int {
    JOIN_NETWORK = 1,
    UPDATE_FIRMWARE = 2,
    REBOOT_CAMERA = 3,
};

// For the log

std::string frameCmdName(FrameCommand command);
std::string frameCmdTypeName(int type);
