#include "engine/renderer/CustomCommand.h"

namespace engine {

void CustomCommand::execute() const {
    if (func)
        func();
}

} // namespace engine
