#pragma once

#include "engine/core/EventListener.h"

namespace engine {

struct Acceleration;

class EventListenerAcceleration : public EventListener {
public:
    static const std::string LISTENER_ID;

    using Callback = std::function<void(Acceleration*, Event*)>;

    static EventListenerAcceleration* create(const Callback& callback);

    bool checkAvailable() const override;
    EventListenerAcceleration* clone() const override;

    Callback onAccelerationEvent;

private:
    bool init(const Callback& callback);
};

} // namespace engine
