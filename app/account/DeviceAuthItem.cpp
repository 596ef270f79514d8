#include "app/account/DeviceAuthItem.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/LayoutHelpers.h"
#include "app/ui/widgets/UITemplateLayout.h"
#include "engine/ui/Button.h"

using namespace engine;

namespace {

std::string orNothing(const std::string& text) {
    return text.empty() ? "No login information" : text;
}

} // namespace

DeviceAuthItem* DeviceAuthItem::create(const Size& size, const std::string& name, const std::string& lastLoginTime,
                                       const std::string& lastLoginIp, const std::function<void()>& onDelete) {
    auto item = makeRef<DeviceAuthItem>();
    if (!item->init())
        return nullptr;
    item->setContentSize(size);
    item->addText(name.empty() ? "Unknow" : name, SmallFontSize, 0.7f);
    item->addText("Last Login Time : " + orNothing(lastLoginTime), 18, 0.45f);
    item->addText("Last Login IP : " + orNothing(lastLoginIp), 18, 0.2f);
    item->addDeleteButton(onDelete);
    const float lineWidth = VisibleSize.width > VisibleSize.height ? size.width / 2 : size.width;
    item->addChild(UITemplateLayout::createSeparator(lineWidth));
    return item.autorelease();
}

void DeviceAuthItem::addText(const std::string& string, float fontSize, float height) {
    const float width = m_contentSize.width - 4 * PAGE_MARGIN; // up to the button
    const std::string fitting = ellipsizeText(string, fontSize, width);
    addLabel(*this, fitting, fontSize, {PAGE_MARGIN, height * m_contentSize.height}, {0, 0.5f});
}

void DeviceAuthItem::addDeleteButton(const std::function<void()>& onDelete) {
    auto* button = ui::Button::create("Tools/Tools-delete.png");
    button->setAnchorPoint({1, 0.5f});
    button->setPosition(Vec2(m_contentSize.width - PAGE_MARGIN, m_contentSize.height / 2));
    button->setClickCallback([onDelete](Ref*) { onDelete(); });
    addChild(button);
}
