#include "app/ui/widgets/ItemSwitchButtonStd.h"

#include "app/foundation/GlobalConfiguration.h"
#include "app/ui/widgets/SelectItem.h"

using namespace engine;

ItemSwitchButtonStd* ItemSwitchButtonStd::create(const std::string& title, bool on, const Callback& callback) {
    auto row = makeRef<ItemSwitchButtonStd>();
    if (!row->init())
        return nullptr;
    row->loadItem(title, on, callback);
    return row.autorelease();
}

void ItemSwitchButtonStd::loadItem(const std::string& title, bool on, const Callback& callback) {
    m_callback = callback;
    addTitle(title);
    m_switch = SelectItem::create({90, 64}, "setting-switch-off-icon.png", "setting-switch-on-icon.png");
    m_switch->setShowUnselectedImage(true);
    m_switch->setSelected(on);
    m_switch->setAnchorPoint({1, 0.5f});
    m_switch->setPosition(Vec2(getContentSize().width - PAGE_MARGIN, HEIGHT / 2));
    m_switch->addClickEventListener([this](Ref*) { flip(); });
    addChild(m_switch);
}

void ItemSwitchButtonStd::flip() {
    const RefPtr<ItemSwitchButtonStd> self(this); // the callback may remove the row
    m_switch->setSelected(!m_switch->isSelected());
    if (m_callback)
        m_callback(this);
}
