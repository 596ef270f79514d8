#include "app/net/FrameCommands.h"

#include "engine/core/StringUtils.h"

namespace {

std::string unknownName(int code) {
    return engine::StringUtils::format("FRAME_CMD_UNKNOW(0x%02x)", static_cast<unsigned>(code));
}

} // namespace

std::string frameCmdName(FrameCommand command) {
    switch (command) {
#define COMMAND(code, name)
#define LOGGED_COMMAND(code, name)                                                                                     \
    case FrameCommand::name:                                                                                           \
        return "FRAME_CMD_" #name;
#include "app/net/FrameCommands.def"
#undef COMMAND
#undef LOGGED_COMMAND
    default:
        return unknownName(static_cast<int>(command));
    }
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
