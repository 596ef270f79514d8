#pragma once

#include "engine/core/RefPtr.h"
#include "engine/renderer/CameraBackgroundBrush.h"
#include "engine/renderer/VertexArray.h"

namespace engine {

class GLProgramState;

/// Gives the whole viewport one depth, from -1 (near) to 1 (far), and keeps its colours.
class CameraBackgroundDepthBrush : public CameraBackgroundBrush {
public:
    static CameraBackgroundDepthBrush* create(float depth);

    explicit CameraBackgroundDepthBrush(float depth);
    ~CameraBackgroundDepthBrush() override;

    void drawBackground(Camera* camera) override;

private:
    /// At the first drawing, for scenes may be made before there is a GL context.
    void createQuad();

    const float m_depth;
    RefPtr<GLProgramState> m_programState;
    VertexArray m_quad;
};

} // namespace engine
