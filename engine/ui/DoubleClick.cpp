#include "engine/ui/DoubleClick.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Touch.h"
#include "engine/platform/Clock.h"

#include <chrono>
#include <memory>

namespace engine::ui {

namespace {

constexpr std::chrono::milliseconds LONGEST_PAUSE(400); // as desktops have it
constexpr float SAME_PLACE = 10;                        // design points

struct Click {
    Clock::SteadyPoint time;
    Vec2 point;
    const Node* node = nullptr; // only to compare: it may be gone
};

bool isStray(const Click& click, const Click& previous) {
    const auto pause = click.time - previous.time;
    return pause < LONGEST_PAUSE && click.point.distance(previous.point) < SAME_PLACE && click.node != previous.node;
}

} // namespace

void dropStrayDoubleClicks() {
    EventDispatcher* dispatcher = Director::getInstance()->getEventDispatcher();
    auto* listener = EventListenerTouchOneByOne::create();
    listener->setConsumesTouches(true);
    listener->wouldClaim = [](Touch*) { return false; };
    listener->onTouchBegan = [dispatcher, previous = std::make_shared<Click>()](Touch* touch, Event*) {
        if (!touch->isMouse())
            return false;
        const Vec2 point = touch->getLocation();
        const Click click{Clock::getInstance().steadyNow(), point, dispatcher->findTouchedNode(point)};
        const bool stray = isStray(click, *previous);
        *previous = stray ? Click{} : click;
        return stray;
    };
    dispatcher->addListenerWithFixedPriority(listener, -2); // before all others
}

} // namespace engine::ui
