#include "engine/core/NotificationObserver.h"

namespace engine {

NotificationObserver::NotificationObserver(Ref* target, Selector selector, const std::string& name, Ref* sender)
    : m_target(target),
      m_selector(selector),
      m_name(name),
      m_sender(sender) {}

bool NotificationObserver::accepts(const std::string& name, const Ref* sender) const {
    return name == m_name && (!sender || !m_sender || sender == m_sender);
}

void NotificationObserver::performSelector(Ref* sender) const {
    if (m_target)
        (m_target.get()->*m_selector)(sender ? sender : m_sender.get());
}

} // namespace engine
