#include "engine/ui/NextEditBox.h"

#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Layout.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace engine::ui {

namespace {

void collectEditBoxes(Node* node, std::vector<EditBox*>& boxes) {
    if (auto* box = dynamic_cast<EditBox*>(node)) {
        boxes.push_back(box);
        return;
    }
    for (Node* child : node->getChildren())
        collectEditBoxes(child, boxes);
}

/// Null when no widget would take a touch there.
const Widget* findTouchedWidget(const Node* node, const Vec2& point, const Camera* camera) {
    const auto* widget = dynamic_cast<const Widget*>(node);
    if (!node->isVisible() || (widget && !widget->isEnabled()))
        return nullptr;
    const bool isHit = widget && widget->hitTest(point, camera, nullptr);
    const auto* layout = dynamic_cast<const Layout*>(node);
    if (layout && layout->isClippingEnabled() && !isHit)
        return nullptr;
    const Vector<Node*>& children = node->getChildren(); // the last one is in front
    for (auto i = children.size(); i-- > 0;)
        if (const Widget* touched = findTouchedWidget(children.at(i), point, camera))
            return touched;
    return isHit && widget->isTouchEnabled() ? widget : nullptr;
}

Vec2 getMiddle(const EditBox& box) {
    const Size& size = box.getContentSize();
    return box.convertToWorldSpace(Vec2(size.width / 2, size.height / 2));
}

bool isReadBefore(const EditBox& first, const EditBox& second) {
    const Vec2 way = getMiddle(second) - getMiddle(first);
    const float lineHeight = std::min(first.getContentSize().height, second.getContentSize().height);
    return std::abs(way.y) < lineHeight / 2 ? way.x > 0 : way.y < 0;
}

} // namespace

EditBox* findNextEditBox(const EditBox& from, ReadingDirection direction) {
    Scene* scene = Director::getInstance()->getRunningScene();
    std::vector<EditBox*> boxes;
    if (scene && from.isRunning())
        collectEditBoxes(scene, boxes);
    const auto comesFirst = [direction](const EditBox& a, const EditBox& b) {
        return direction == ReadingDirection::FORWARD ? isReadBefore(a, b) : isReadBefore(b, a);
    };
    EditBox* next = nullptr;
    for (EditBox* box : boxes) {
        const bool isNearer = comesFirst(from, *box) && (!next || comesFirst(*box, *next));
        if (isNearer && findTouchedWidget(scene, getMiddle(*box), scene->getDefaultCamera()) == box)
            next = box;
    }
    return next;
}

} // namespace engine::ui
