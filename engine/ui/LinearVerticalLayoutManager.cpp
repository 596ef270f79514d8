#include "engine/ui/LinearVerticalLayoutManager.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"
#include "engine/ui/LayoutProtocol.h"
#include "engine/ui/LinearLayoutParameter.h"

namespace engine::ui {

namespace {

float computeLeftEdge(LinearLayoutParameter::Gravity gravity, float layoutWidth, float width) {
    switch (gravity) {
    case LinearLayoutParameter::Gravity::RIGHT:
        return layoutWidth - width;
    case LinearLayoutParameter::Gravity::CENTER_HORIZONTAL:
        return (layoutWidth - width) / 2;
    default:
        return 0;
    }
}

} // namespace

LinearVerticalLayoutManager* LinearVerticalLayoutManager::create() {
    return makeRef<LinearVerticalLayoutManager>().autorelease();
}

void LinearVerticalLayoutManager::arrange(LayoutProtocol* layout) {
    const Size layoutSize = layout->getLayoutContentSize();
    float top = layoutSize.height;
    for (Node* element : layout->getLayoutElements()) {
        const auto* parameter =
            static_cast<LinearLayoutParameter*>(findParameter(element, LayoutParameter::Kind::LINEAR));
        if (!parameter)
            continue;
        const Margin& margin = parameter->getMargin();
        const Size& size = element->getContentSize();
        const Vec2& anchor = element->getAnchorPoint();
        const float left = computeLeftEdge(parameter->getGravity(), layoutSize.width, size.width) + margin.left;
        const float bottom = top - margin.top - size.height;
        element->setPosition(left + anchor.x * size.width, bottom + anchor.y * size.height);
        top = bottom - margin.bottom;
    }
}

} // namespace engine::ui
