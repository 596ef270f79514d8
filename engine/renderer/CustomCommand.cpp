#include "engine/renderer/CustomCommand.h"

#include "engine/renderer/FrameDigest.h"

namespace engine {

void CustomCommand::describe() const {
    if (description)
        description();
    else if (func)
        FrameDigest::noteChange();
}

void CustomCommand::execute() const {
    if (func)
        func();
}

} // namespace engine
