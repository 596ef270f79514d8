#include "engine/core/NotificationCenter.h"

#include "engine/core/Array.h"
#include "engine/core/NotificationObserver.h"
#include "engine/core/ObjectArray.h"

namespace engine {

NotificationCenter* NotificationCenter::getInstance() {
    static auto* const instance = new NotificationCenter;
    return instance;
}

NotificationCenter::NotificationCenter() : m_observers(Array::createWithCapacity(3)) {}

NotificationCenter::~NotificationCenter() = default;

void NotificationCenter::addObserver(NotificationObserver* observer) {
    objectArrayAppendObjectWithResize(m_observers->getData(), observer);
}

void NotificationCenter::postNotification(const std::string& name, Ref* sender) {
    Array* snapshot = Array::createWithCapacity(m_observers->getData()->items.size());
    snapshot->addObjectsFromArray(m_observers);
    for (const Ref* item : snapshot->getData()->items) {
        const auto* observer = static_cast<const NotificationObserver*>(item);
        if (observer->accepts(name, sender))
            observer->performSelector(sender);
    }
}

} // namespace engine
