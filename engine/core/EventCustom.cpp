#include "engine/core/EventCustom.h"

namespace engine {

EventCustom::EventCustom(const std::string& eventName) : Event(Type::CUSTOM), m_eventName(eventName) {}

} // namespace engine
