#include "engine/ui/LayoutComponent.h"

#include "engine/core/Node.h"
#include "engine/core/RefPtr.h"
#include "engine/ui/PageView.h"
#include "engine/ui/WidgetHelper.h"

#include <typeinfo>

namespace engine::ui {

LayoutComponent* LayoutComponent::create() {
    auto component = makeRef<LayoutComponent>();
    return component->init() ? component.autorelease() : nullptr;
}

LayoutComponent::LayoutComponent() {
    m_name = NAME;
}

void LayoutComponent::setUsingPercentSize(bool enabled) {
    m_usesPercentWidth = m_usesPercentHeight = enabled;
}

void LayoutComponent::setPercentSize(const Vec2& fractions) {
    setPercentWidth(fractions.x);
    setPercentHeight(fractions.y);
}

void LayoutComponent::setPercentWidth(float fraction) {
    m_percentWidth = fraction;
    if (const Node* parent = m_owner->getParent())
        m_owner->setContentSize({parent->getContentSize().width * fraction, m_owner->getContentSize().height});
}

void LayoutComponent::setPercentHeight(float fraction) {
    m_percentHeight = fraction;
    if (const Node* parent = m_owner->getParent())
        m_owner->setContentSize({m_owner->getContentSize().width, parent->getContentSize().height * fraction});
}

void LayoutComponent::reapply() {
    Node* owner = m_owner;
    const Node* parent = owner->getParent();
    if (!parent)
        return;
    Size size = owner->getContentSize();
    if (m_usesPercentWidth)
        size.width = parent->getContentSize().width * m_percentWidth;
    if (m_usesPercentHeight)
        size.height = parent->getContentSize().height * m_percentHeight;
    owner->setContentSize(size); // whose callbacks may remove this component

    if (typeid(*owner) == typeid(PageView)) {
        // The pages take their sizes from the view, not from a component.
        auto* view = static_cast<PageView*>(owner);
        view->layoutNow();
        const Vector<Widget*> pages = view->getPages();
        for (Widget* page : pages)
            WidgetHelper::refreshComponentLayouts(page);
    } else {
        WidgetHelper::refreshComponentLayouts(owner);
    }
}

} // namespace engine::ui
