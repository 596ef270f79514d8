#include "app/ui/widgets/TopBar.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "engine/ui/Text.h"

using namespace engine;

TopBar* TopBar::create(const std::string& title) {
    auto bar = makeRef<TopBar>();
    if (!bar->init())
        return nullptr;
    bar->loadTitle(title);
    return bar.autorelease();
}

bool TopBar::init() {
    if (!Layout::init())
        return false;
    setContentSize({VisibleSize.width, TOP_BAR_HEIGHT});
    return true;
}

void TopBar::loadTitle(const std::string& title) {
    m_title = addLabel(*this, title, LargeFontSize, {m_contentSize.width / 2, m_contentSize.height / 2});
}

void TopBar::setTitle(const std::string& title) {
    m_title->setString(title);
}

void TopBar::setLeftButton(ui::Widget* button) {
    const float halfWidth = button ? button->getContentSize().width / 2 : 0;
    replaceButton(m_leftButton, button, Vec2(PAGE_MARGIN + halfWidth, m_contentSize.height / 2));
}

void TopBar::setRightButton(ui::Widget* button) {
    const float halfWidth = button ? button->getContentSize().width / 2 : 0;
    const float x = m_contentSize.width - PAGE_MARGIN - halfWidth;
    replaceButton(m_rightButton, button, Vec2(x, m_contentSize.height / 2));
}

void TopBar::replaceButton(ui::Widget*& current, ui::Widget* button, const Vec2& position) {
    if (current)
        removeChild(current);
    current = button;
    if (!button)
        return;
    button->setAnchorPoint({0.5f, 0.5f});
    button->setPosition(position);
    addChild(button);
}

void TopBar::setLeftButtonVisible(bool visible) {
    if (m_leftButton)
        m_leftButton->setVisible(visible);
}

void TopBar::setRightButtonVisible(bool visible) {
    if (m_rightButton)
        m_rightButton->setVisible(visible);
}
