#include "engine/renderer/GroupCommand.h"

#include "engine/core/Director.h"
#include "engine/renderer/Renderer.h"

namespace engine {

GroupCommand::GroupCommand()
    : RenderCommand(Type::GROUP),
      m_renderQueueID(Director::getInstance()->getRenderer()->getGroupCommandManager().getGroupID()) {}

GroupCommand::~GroupCommand() {
    if (const Director* director = Director::getInstanceIfExists())
        director->getRenderer()->getGroupCommandManager().releaseGroupID(m_renderQueueID);
}

} // namespace engine
