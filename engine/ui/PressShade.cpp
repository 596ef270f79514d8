#include "engine/ui/PressShade.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/EventListenerTouchOneByOne.h"
#include "engine/core/Touch.h"
#include "engine/core/Utils.h"
#include "engine/ui/Scale9Sprite.h"
#include "engine/ui/Widget.h"
#include "engine/ui/WidgetFinder.h"

#include <algorithm>
#include <memory>

namespace engine::ui {

namespace {

constexpr int BELOW_TITLE = -1;
constexpr float FADE_TIME = 200; // milliseconds; also shows the shortest click

/// Lies on the widget that was touched last, its parent, and shows only while that is pressed: a list may take the
/// touch over.
class PressShade : public Scale9Sprite {
public:
    void lieOn(Widget& widget) {
        leave();
        const Size& size = widget.getContentSize();
        setPreferredSize(size);
        setPosition(Vec2(size.width / 2, size.height / 2));
        m_releaseTime = 0;
        widget.addProtectedChild(this, BELOW_TITLE);
    }

    void fade() {
        if (getWidget() && getWidget()->isPressed())
            m_releaseTime = utils::getTimeInMilliseconds();
        else
            leave();
    }

    using Scale9Sprite::visit;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t parentFlags) override {
        float strength = getWidget()->isPressed() ? 1 : 0;
        if (m_releaseTime)
            strength = 1 - static_cast<float>(utils::getTimeInMilliseconds() - m_releaseTime) / FADE_TIME;
        if (strength <= 0)
            return;
        setOpacity(static_cast<std::uint8_t>(255 * std::min(strength, 1.0f)));
        Scale9Sprite::visit(renderer, parentTransform, parentFlags);
    }

private:
    Widget* getWidget() { return static_cast<Widget*>(getParent()); }
    void leave() {
        if (Widget* widget = getWidget())
            widget->removeProtectedChild(this);
    }

    std::int64_t m_releaseTime = 0; // milliseconds; 0 until the finger is lifted
};

} // namespace

void shadePressedWidgets(const std::string& picture) {
    EventDispatcher* dispatcher = Director::getInstance()->getEventDispatcher();
    const auto shade = makeRef<PressShade>();
    shade->init();
    shade->initFromFile(picture);
    auto* listener = EventListenerTouchOneByOne::create(); // leaves the touches to the widgets
    listener->onTouchBegan = [=](Touch* touch, Event*) {
        auto* widget = dynamic_cast<Widget*>(dispatcher->findTouchedNode(touch->getLocation()));
        if (!widget || !isPressable(*widget))
            return false;
        shade->lieOn(*widget);
        return true;
    };
    listener->onTouchEnded = [shade](Touch*, Event*) { shade->fade(); };
    listener->onTouchCancelled = listener->onTouchEnded;
    dispatcher->addListenerWithFixedPriority(listener, -1);
}

} // namespace engine::ui
