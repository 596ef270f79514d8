#include "engine/core/actions/Action.h"

namespace engine {

std::string Action::description() const {
    return "<Action | Tag = " + std::to_string(m_tag);
}

void Action::startWithTarget(Node* target) {
    m_originalTarget = target;
    m_target = target;
}

void Action::stop() {
    m_target = nullptr;
}

} // namespace engine
