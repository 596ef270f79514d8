#include "engine/core/EventAcceleration.h"

namespace engine {

EventAcceleration::EventAcceleration(const Acceleration& acceleration)
    : Event(Type::Acceleration),
      m_acceleration(acceleration) {}

} // namespace engine
