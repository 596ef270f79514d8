#include "app/net/FrameCommands.h"

#include "engine/core/StringUtils.h"

namespace {

/// Null for a command without a name.
const char* findCommandName(int command) {
    // clang-format off
    switch (command) {
    case 0: return "NET_ERROR";
    case 1: return "HEART_BEAT";
    case 2: return "GET_ADDR_ID";
    case 15: return "REGISTER";
    case 17: return "USER_LOGIN";
    case 18: return "USER_RELOGIN";
    case 19: return "USER_SET_MODE";
    case 20: return "USER_ADD";
    case 21: return "USER_REMOVE";
    case 22: return "USER_SET_PIN";
    case 23: return "USER_SET_INFO";
    case 24: return "USER_SET_ACTIVATED";
    case 25: return "USER_SET_PASSWORD";
    case 26: return "USER_GET_INFO";
    case 27: return "USER_GET_LIST";
    case 28: return "USER_FORGOT_PASSWORD";
    case 29: return "USER_LOGOUT";
    case 32: return "CAMERA_ADD";
    case 33: return "CAMERA_DELETE";
    case 34: return "CAMERA_EDIT";
    case 35: return "CAMERA_GET";
    case 36: return "CAMERA_LIST";
    case 37: return "CAMERA_PLAY";
    case 38: return "CAMERA_STOP";
    case 48: return "SECURITY_STATUS_BROADCAST";
    case 49: return "SECURITY_GET_STATUS";
    case 50: return "SECURITY_DISARM";
    case 51: return "SECURITY_AWAY";
    case 52: return "SECURITY_STAY";
    case 64: return "EVENT_BROADCAST";
    case 65: return "EVENT_PRODUCE";
    case 66: return "EVENT_GET_LIST";
    case 80: return "PLAYER_SOUND";
    case 81: return "PLAYER_VIDEO";
    case 117: return "SOURCE_VENDOR_SEARCH";
    case 118: return "SOURCE_MODEL_SEARCH";
    case 177: return "IAM_GET_KEY";
    default: return nullptr;
    }
    // clang-format on
}

std::string unknownName(int code) {
    return engine::StringUtils::format("FRAME_CMD_UNKNOW(0x%02x)", static_cast<unsigned>(code));
}

} // namespace

std::string frameCmdName(int command) {
    const char* name = findCommandName(command);
    return name ? std::string("FRAME_CMD_") + name : unknownName(command);
}

std::string frameCmdTypeName(int type) {
    switch (type) {
    case 0:
        return "FRAME_CMD_REQ";
    case 1:
        return "FRAME_CMD_RES";
    default:
        return unknownName(type);
    }
}
