#include "engine/core/EventAcceleration.h"

namespace engine {

EventAcceleration::EventAcceleration(const Acceleration& acceleration)
    : Event(Type::ACCELERATION),
      m_acceleration(acceleration) {}

} // namespace engine
