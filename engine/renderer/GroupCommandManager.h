#pragma once

#include <vector>

namespace engine {

class Renderer;

/// Lends the renderer's queues to group commands.
class GroupCommandManager {
public:
    explicit GroupCommandManager(Renderer& renderer) : m_renderer(renderer) {}

    int getGroupID();
    void releaseGroupID(int id) { m_freeIDs.push_back(id); }

private:
    Renderer& m_renderer;
    std::vector<int> m_freeIDs; // the last one given back is lent first
};

} // namespace engine
