#include "engine/ui/WidgetFinder.h"

#include "engine/core/Director.h"
#include "engine/core/EventDispatcher.h"
#include "engine/core/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/ListView.h"
#include "engine/ui/Slider.h"

namespace engine::ui {

namespace {

bool isWithin(const Node* node, const Node* ancestor) {
    while (node && node != ancestor)
        node = node->getParent();
    return node != nullptr;
}

template <typename View>
const View* findAround(const Widget& widget) {
    for (const Node* node = widget.getParent(); node; node = node->getParent())
        if (const auto* view = dynamic_cast<const View*>(node))
            return view;
    return nullptr;
}

bool isTouchedAtItsMiddle(const Widget& widget) {
    const Vec2 middle = getMiddle(widget);
    const Director* director = Director::getInstance();
    const Rect screen(director->getVisibleOrigin(), director->getVisibleSize());
    return screen.containsPoint(middle) && isWithin(director->getEventDispatcher()->findTouchedNode(middle), &widget);
}

void collectUsable(Node* node, std::vector<Widget*>& widgets) {
    if (!node->isVisible())
        return;
    auto* widget = dynamic_cast<Widget*>(node);
    const bool isUsable = widget && widget->isTouchEnabled() && widget->isEnabled() &&
                          (dynamic_cast<EditBox*>(widget) || dynamic_cast<Slider*>(widget) || isPressable(*widget));
    if (isUsable && isWithinReach(*widget))
        widgets.push_back(widget);
    for (Node* child : node->getChildren())
        collectUsable(child, widgets);
}

} // namespace

Vec2 getMiddle(const Widget& widget) {
    if (const auto* slider = dynamic_cast<const Slider*>(&widget))
        return slider->convertToWorldSpace(slider->getThumbPoint());
    const Size& size = widget.getContentSize();
    return widget.convertToWorldSpace(Vec2(size.width / 2, size.height / 2));
}

bool isPressable(const Widget& widget) {
    if (widget.hasClickCallback())
        return true;
    // The rows of a list of choices leave the click to the list.
    const ListView* list = dynamic_cast<const Button*>(&widget) ? findAround<ListView>(widget) : nullptr;
    return list && list->hasEventCallback();
}

bool isWithinReach(const Widget& widget) {
    if (isTouchedAtItsMiddle(widget))
        return true;
    const ScrollView* view = findAround<ScrollView>(widget);
    if (!view || !isTouchedAtItsMiddle(*view))
        return false;
    if (!view->innerContainer()->isEnabled()) // while it runs: the keys stop it
        return true;
    const Rect shown(Vec2(), view->getContentSize());
    return !shown.containsPoint(view->convertToNodeSpace(getMiddle(widget)));
}

std::vector<Widget*> findUsableWidgets() {
    std::vector<Widget*> widgets;
    if (Scene* scene = Director::getInstance()->getRunningScene())
        collectUsable(scene, widgets);
    return widgets;
}

void scrollIntoView(Widget& widget) {
    for (Node* node = widget.getParent(); node; node = node->getParent())
        if (auto* view = dynamic_cast<ScrollView*>(node))
            view->reveal(widget);
}

} // namespace engine::ui
