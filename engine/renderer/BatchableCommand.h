#pragma once

#include "engine/core/Mat4.h"
#include "engine/core/Types.h"
#include "engine/renderer/RenderCommand.h"

#include <GLES2/gl2.h>

#include <cstdint>

namespace engine {

class GLProgramState;

/// Textured geometry that the renderer draws in one call with its neighbours of the same material: the same program,
/// texture and blending.
class BatchableCommand : public RenderCommand {
public:
    /// 0 is a material that is shared with nothing.
    std::uint32_t getMaterialID() const { return m_materialID; }
    const Mat4& getModelView() const { return m_modelView; }
    void setModelView(const Mat4& modelView) { m_modelView = modelView; }

    /// Makes the GL draw with this material. The vertices' layout belongs to the caller.
    virtual void useMaterial() const;

protected:
    /// Notes what `useMaterial` sets.
    virtual void describeMaterial() const;
    void describeTextureAndBlending() const;

    using RenderCommand::RenderCommand;

    void init(float globalOrder, const Mat4& modelView, std::uint32_t flags);
    /// True when the material changed, and with it its id.
    bool setMaterial(GLuint textureID, GLProgramState* programState, const BlendFunc& blendFunc);
    void useTextureAndBlending() const;

private:
    std::uint32_t m_materialID = 0;
    GLuint m_textureID = 0;
    GLProgramState* m_programState = nullptr; // the node's
    BlendFunc m_blendFunc = BlendFunc::DISABLE;
    Mat4 m_modelView;
};

} // namespace engine
