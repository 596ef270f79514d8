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

    void describe() const override;
    void execute() const;

    std::function<void()> func;
    /// Notes what `func` is going to draw, see `FrameDigest`. Without it the whole picture is drawn anew in each frame.
    std::function<void()> description;
};

} // namespace engine
