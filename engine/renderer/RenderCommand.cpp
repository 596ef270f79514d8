#include "engine/renderer/RenderCommand.h"

#include "engine/renderer/Camera.h"

namespace engine {

void RenderCommand::init(float globalOrder, const Mat4& modelView, std::uint32_t flags) {
    m_globalOrder = globalOrder;
    m_is3D = (flags & Node::FLAG_RENDER_AS_3D) != 0;
    if (!m_is3D)
        m_depth = 0;
    else if (Camera::visitingCamera)
        m_depth = Camera::visitingCamera->getDepthInView(modelView);
}

} // namespace engine
