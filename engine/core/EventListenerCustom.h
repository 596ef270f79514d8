#pragma once

#include "engine/core/EventListener.h"

namespace engine {

class EventCustom;

/// Receives the custom events of one name.
class EventListenerCustom : public EventListener {
public:
    using Callback = std::function<void(EventCustom*)>;

    static EventListenerCustom* create(const std::string& eventName, const Callback& callback);

    bool checkAvailable() const override;
    EventListenerCustom* clone() const override;

private:
    bool init(const std::string& eventName, const Callback& callback);

    Callback m_onCustomEvent;
};

} // namespace engine
