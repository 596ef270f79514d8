#pragma once

#include "engine/core/Event.h"

#include <string>

namespace engine {

/// A named notification; its name is also the id of the listeners that receive it.
class EventCustom : public Event {
public:
    explicit EventCustom(const std::string& eventName);

    const std::string& getEventName() const { return m_eventName; }

    /// Whatever sender and listeners agree on for this name; not owned.
    void setUserData(void* userData) { m_userData = userData; }
    void* getUserData() const { return m_userData; }

private:
    void* m_userData = nullptr;
    std::string m_eventName;
};

} // namespace engine
