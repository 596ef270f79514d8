#pragma once

#include "engine/core/Event.h"

namespace engine {

/// One accelerometer sample; x and y already follow the orientation of the interface.
struct Acceleration {
    double x = 0;
    double y = 0;
    double z = 0;
    double timestamp = 0;
};

class EventAcceleration : public Event {
public:
    explicit EventAcceleration(const Acceleration& acceleration);

    Acceleration& getAcceleration() { return m_acceleration; }

private:
    Acceleration m_acceleration;
};

} // namespace engine
