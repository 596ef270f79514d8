#pragma once

#include "engine/renderer/BatchableCommand.h"

#include <cstddef>

namespace engine {

/// Draws an array of textured quads.
class QuadCommand : public BatchableCommand {
public:
    QuadCommand() : BatchableCommand(Type::QUAD) {}

    /// The quads stay the caller's and are read when the frame is drawn.
    void init(float globalOrder, GLuint textureID, GLProgramState* programState, const BlendFunc& blendFunc,
              const V3F_C4B_T2F_Quad* quads, std::ptrdiff_t quadCount, const Mat4& modelView, std::uint32_t flags);

    void describe() const override;

    virtual const V3F_C4B_T2F_Quad* getQuads() const { return m_quads; }
    virtual std::ptrdiff_t getQuadCount() const { return m_quadCount; }

private:
    const V3F_C4B_T2F_Quad* m_quads = nullptr;
    std::ptrdiff_t m_quadCount = 0;
};

} // namespace engine
