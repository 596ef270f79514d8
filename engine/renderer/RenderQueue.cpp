#include "engine/renderer/RenderQueue.h"

#include "engine/renderer/RenderCommand.h"

#include <algorithm>

namespace engine {

namespace {

RenderQueue::List listFor(const RenderCommand& command) {
    if (command.getGlobalOrder() < 0)
        return RenderQueue::NEGATIVE_Z;
    if (command.getGlobalOrder() > 0)
        return RenderQueue::POSITIVE_Z;
    if (!command.is3D())
        return RenderQueue::ZERO_Z;
    return command.isTransparent() ? RenderQueue::TRANSPARENT_3D : RenderQueue::OPAQUE_3D;
}

} // namespace

void RenderQueue::push_back(RenderCommand* command) {
    m_lists[listFor(*command)].push_back(command);
}

void RenderQueue::sort() {
    const auto byGlobalOrder = [](const RenderCommand* left, const RenderCommand* right) {
        return left->getGlobalOrder() < right->getGlobalOrder();
    };
    const auto fromFarToNear = [](const RenderCommand* left, const RenderCommand* right) {
        return left->getDepth() > right->getDepth();
    };
    // Stable: a node may queue several commands, such as a shadow and what casts it.
    std::stable_sort(m_lists[NEGATIVE_Z].begin(), m_lists[NEGATIVE_Z].end(), byGlobalOrder);
    std::stable_sort(m_lists[POSITIVE_Z].begin(), m_lists[POSITIVE_Z].end(), byGlobalOrder);
    std::stable_sort(m_lists[TRANSPARENT_3D].begin(), m_lists[TRANSPARENT_3D].end(), fromFarToNear);
}

bool RenderQueue::isEmpty() const {
    return std::all_of(m_lists.begin(), m_lists.end(), [](const auto& commands) { return commands.empty(); });
}

void RenderQueue::clear() {
    for (auto& commands : m_lists)
        commands.clear();
}

} // namespace engine
