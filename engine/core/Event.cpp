#include "engine/core/Event.h"

namespace engine {

Event::Event(Type type) : m_type(type) {}

Event::~Event() = default;

} // namespace engine
