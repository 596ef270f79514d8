#pragma once

#include "engine/renderer/RenderCommand.h"

#include <functional>

namespace engine {

/// Calls a function that draws with the GL itself. It must not queue commands.
class CustomCommand : public RenderCommand {
public:
    CustomCommand() : RenderCommand(Type::CUSTOM) {}

    using RenderCommand::init;
    void init(float globalOrder) { m_globalOrder = globalOrder; }

    void execute() const;

    std::function<void()> func;
};

} // namespace engine
