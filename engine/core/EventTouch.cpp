#include "engine/core/EventTouch.h"

namespace engine {

namespace {
constexpr std::size_t MAX_TOUCHES = 15; // as many as the GL view follows at once
}

EventTouch::EventTouch() : Event(Type::TOUCH) {
    m_touches.reserve(MAX_TOUCHES);
}

} // namespace engine
