#pragma once

#include "engine/core/Mat4.h"
#include "engine/core/Types.h"
#include "engine/renderer/RenderCommand.h"

namespace engine {

class GLProgram;
class TextureAtlas;

/// Draws a whole texture atlas from its own buffers, in one call.
class BatchCommand : public RenderCommand {
public:
    BatchCommand() : RenderCommand(Type::BATCH) {}

    /// Program and atlas stay the caller's.
    void init(float globalOrder, GLProgram* program, const BlendFunc& blendFunc, TextureAtlas* textureAtlas,
              const Mat4& modelView, std::uint32_t flags);

    void describe() const override;
    void execute() const;

private:
    GLProgram* m_program = nullptr;
    BlendFunc m_blendFunc = BlendFunc::DISABLE;
    TextureAtlas* m_textureAtlas = nullptr;
    Mat4 m_modelView;
};

} // namespace engine
