#pragma once

#include "engine/renderer/RenderCommand.h"

namespace engine {

/// Draws a render queue of its own, so that what is in it stays together between the commands around it:
///
///     m_groupCommand.init(m_globalZOrder);
///     renderer->addCommand(&m_groupCommand);
///     renderer->pushGroup(m_groupCommand.getRenderQueueID());
///     ... // whatever is queued here belongs to the group
///     renderer->popGroup();
class GroupCommand : public RenderCommand {
public:
    GroupCommand();
    ~GroupCommand() override;
    GroupCommand(const GroupCommand&) = delete;
    GroupCommand& operator=(const GroupCommand&) = delete;

    void init(float globalOrder) { m_globalOrder = globalOrder; }

    int getRenderQueueID() const { return m_renderQueueID; }

private:
    int m_renderQueueID;
};

} // namespace engine
