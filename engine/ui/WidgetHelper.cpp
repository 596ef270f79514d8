#include "engine/ui/WidgetHelper.h"

#include "engine/core/Director.h"
#include "engine/core/Node.h"
#include "engine/platform/GLView.h"
#include "engine/ui/LayoutComponent.h"

namespace engine::ui::WidgetHelper {

Rect clampCapInsets(const Rect& capInsets, const Size& textureSize) {
    Rect clamped = capInsets;
    if (textureSize.width < capInsets.size.width)
        clamped.origin.x = clamped.size.width = 0;
    if (textureSize.height < capInsets.size.height)
        clamped.origin.y = clamped.size.height = 0;
    return clamped;
}

Rect screenBoundingBox(const Node* node) {
    const Director* director = Director::getInstance();
    const GLView* view = director->getOpenGLView();
    const Size& frame = view->getFrameSize();
    const Size& window = director->getWinSize();
    const Size& size = node->getContentSize();
    const Vec2 leftBottom = node->convertToWorldSpace({0, 0});
    const Vec2 rightTop = node->convertToWorldSpace({size.width, size.height});
    return {frame.width / 2 + (leftBottom.x - window.width / 2) * view->getScaleX(),
            frame.height / 2 - (rightTop.y - window.height / 2) * view->getScaleY(),
            (rightTop.x - leftBottom.x) * view->getScaleX(), (rightTop.y - leftBottom.y) * view->getScaleY()};
}

void refreshComponentLayouts(Node* root) {
    const Vector<Node*> children = root->getChildren(); // a list's callback may change them
    for (const Node* child : children)
        if (auto* component = static_cast<LayoutComponent*>(child->getComponent(LayoutComponent::NAME)))
            component->reapply();
}

} // namespace engine::ui::WidgetHelper
