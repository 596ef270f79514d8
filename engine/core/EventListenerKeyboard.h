#pragma once

#include "engine/core/EventKeyboard.h"
#include "engine/core/EventListener.h"

namespace engine {

class EventListenerKeyboard : public EventListener {
public:
    static const std::string LISTENER_ID;

    static EventListenerKeyboard* create();

    bool checkAvailable() const override;
    EventListenerKeyboard* clone() const override;

    /// The listener needs at least one of these.
    std::function<void(EventKeyboard::KeyCode, Event*)> onKeyPressed;
    std::function<void(EventKeyboard::KeyCode, Event*)> onKeyReleased;

private:
    bool init();
};

} // namespace engine
