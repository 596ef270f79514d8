#include "app/ui/widgets/OverlayRotation.h"

#include "engine/core/Director.h"
#include "engine/core/EventCustom.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerCustom.h"
#include "engine/core/Node.h"

#include <utility>

using namespace engine;

namespace {

constexpr char CHANGED[] = "overlay rotation";

float s_rotation = 0;

} // namespace

void setOverlayRotation(float rotation) {
    if (std::exchange(s_rotation, rotation) == rotation)
        return;
    EventCustom event(CHANGED);
    Director::getInstance()->getEventDispatcher()->dispatchEvent(&event);
}

float getOverlayRotation() {
    return s_rotation;
}

void followOverlayRotation(Node& overlay, const std::function<void()>& turn) {
    auto* listener = EventListenerCustom::create(CHANGED, [turn](EventCustom*) { turn(); });
    overlay.getEventDispatcher()->addListenerWithNodePriority(listener, &overlay);
}
