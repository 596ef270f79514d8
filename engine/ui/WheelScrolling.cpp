#include "engine/ui/WheelScrolling.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventScroll.h"
#include "engine/ui/Widget.h"

namespace engine::ui {

namespace {

void offerScroll(const EventScroll& event) {
    // What lies behind something else stays where it is, as with touches.
    Node* node = Director::getInstance()->getEventDispatcher()->findTouchedNode(event.getPoint());
    for (; node; node = node->getParent())
        if (auto* widget = dynamic_cast<Widget*>(node); widget && widget->followScroll(event))
            return;
}

} // namespace

void followWheel() {
    Director::getInstance()->getEventDispatcher()->addCustomEventListener(
        EventScroll::NAME, [](EventCustom* event) { offerScroll(static_cast<const EventScroll&>(*event)); });
}

} // namespace engine::ui
