#include "engine/renderer/GroupCommandManager.h"

#include "engine/renderer/Renderer.h"

namespace engine {

int GroupCommandManager::getGroupID() {
    if (m_freeIDs.empty())
        return m_renderer.createRenderQueue();
    const int id = m_freeIDs.back();
    m_freeIDs.pop_back();
    return id;
}

} // namespace engine
