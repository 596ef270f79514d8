#include "engine/ui/LinearHorizontalLayoutManager.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"
#include "engine/ui/LayoutProtocol.h"
#include "engine/ui/LinearLayoutParameter.h"

namespace engine::ui {

namespace {

float computeBottomEdge(LinearLayoutParameter::Gravity gravity, float layoutHeight, float height) {
    switch (gravity) {
    case LinearLayoutParameter::Gravity::BOTTOM:
        return 0;
    case LinearLayoutParameter::Gravity::CENTER_VERTICAL:
        return (layoutHeight - height) / 2;
    default:
        return layoutHeight - height;
    }
}

} // namespace

LinearHorizontalLayoutManager* LinearHorizontalLayoutManager::create() {
    return makeRef<LinearHorizontalLayoutManager>().autorelease();
}

void LinearHorizontalLayoutManager::arrange(LayoutProtocol* layout) {
    const float layoutHeight = layout->getLayoutContentSize().height;
    float left = 0;
    for (Node* element : layout->getLayoutElements()) {
        const auto* parameter =
            static_cast<LinearLayoutParameter*>(findParameter(element, LayoutParameter::Kind::LINEAR));
        if (!parameter)
            continue;
        const Margin& margin = parameter->getMargin();
        const Size& size = element->getContentSize();
        const Vec2& anchor = element->getAnchorPoint();
        left += margin.left;
        const float bottom = computeBottomEdge(parameter->getGravity(), layoutHeight, size.height) - margin.top;
        element->setPosition(left + anchor.x * size.width, bottom + anchor.y * size.height);
        left += size.width + margin.right;
    }
}

} // namespace engine::ui
