#include "engine/ui/DoubleClick.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Touch.h"
#include "engine/platform/Clock.h"
#include "engine/ui/KeyboardFocus.h"

#include <chrono>
#include <memory>

namespace engine::ui {

namespace {

constexpr std::chrono::milliseconds LONGEST_PAUSE(400); // as desktops have it
constexpr float SAME_PLACE = 10;                        // design points, for the mouse
constexpr float SAME_PLACE_OF_FINGER = 50;              // less exact

struct Click {
    Clock::SteadyPoint time;
    Vec2 point;
    const Node* node = nullptr; // only to compare: it may be gone
};

bool isRepeated(const Click& click, const Click& previous, bool isMouse) {
    return click.time - previous.time < LONGEST_PAUSE &&
           click.point.distance(previous.point) < (isMouse ? SAME_PLACE : SAME_PLACE_OF_FINGER);
}

} // namespace

void dropStrayDoubleClicks() {
    EventDispatcher* dispatcher = Director::getInstance()->getEventDispatcher();
    const auto previous = std::make_shared<Click>();
    auto* listener = EventListenerTouchOneByOne::create();
    listener->setConsumesTouches(true);
    listener->wouldClaim = [](Touch*) { return false; };
    listener->onTouchBegan = [dispatcher, previous](Touch* touch, Event*) {
        if (KeyboardFocus::isPressing())
            return false; // the ring has shown what the key will press
        const Vec2 point = touch->getLocation();
        const Click click{Clock::getInstance().steadyNow(), point, dispatcher->findTouchedNode(point)};
        // Not when the finger goes from key to key, which all stay where they are.
        const bool stray = isRepeated(click, *previous, touch->isMouse()) && click.node != previous->node &&
                           dispatcher->findTouchedNode(previous->point) != previous->node;
        *previous = stray ? Click{} : click;
        return stray;
    };
    dispatcher->addListenerWithFixedPriority(listener, -2); // before all others

    auto* follower = EventListenerTouchOneByOne::create(); // leaves the touches to the widgets
    follower->onTouchBegan = [](Touch*, Event*) { return true; };
    follower->onTouchEnded = [previous](Touch* touch, Event*) {
        if (!touch->mayClick())
            *previous = Click{}; // who flicks through a list begins each time at the same place
    };
    dispatcher->addListenerWithFixedPriority(follower, -2);
}

} // namespace engine::ui
