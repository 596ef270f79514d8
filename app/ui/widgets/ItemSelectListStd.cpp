#include "app/ui/widgets/ItemSelectListStd.h"

#include "app/ui/widgets/PopListItem.h"
#include "app/ui/widgets/PopListView.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"
#include "engine/ui/Text.h"

#include <algorithm>

using namespace engine;

ItemSelectListStd* ItemSelectListStd::create(const std::string& title, const std::vector<std::string>& choices,
                                             int index, const Callback& callback) {
    auto row = makeRef<ItemSelectListStd>();
    if (!row->init())
        return nullptr;
    row->loadItem(title, choices, index, callback);
    return row.autorelease();
}

void ItemSelectListStd::loadItem(const std::string& title, const std::vector<std::string>& choices, int index,
                                 const Callback& callback) {
    m_choices = choices;
    m_callback = callback;
    addTitle(title);
    if (!choices.empty()) {
        addValue({});
        addArrow();
        setTouchEnabled(true);
        setClickCallback([this](Ref*) { openChoices(); });
    }
    setSelectedIndex(index);
}

void ItemSelectListStd::setSelectedIndex(int index) {
    m_selectedIndex = std::min(std::max(index, 0), static_cast<int>(m_choices.size()) - 1);
    if (m_valueText)
        m_valueText->setString(m_choices[static_cast<std::size_t>(m_selectedIndex)]);
}

void ItemSelectListStd::openChoices() {
    Scene* scene = Director::getInstance()->getRunningScene();
    PopListView* list = PopListView::create();
    if (!scene || !list)
        return;
    for (std::size_t i = 0; i < m_choices.size(); ++i) {
        PopListItem* item = PopListItem::create(m_choices[i]);
        item->setName(std::to_string(i));
        list->addItem(item);
    }
    list->selectItem(m_selectedIndex);
    // The list can outlive the row's screen, which a push from the server may replace.
    list->setCloseCallback([row = RefPtr<ItemSelectListStd>(this)](Ref* sender) {
        if (row->isRunning())
            row->onClosed(static_cast<PopListView*>(sender)->getSelectedIndex());
    });
    list->refreshLayout();
    scene->addChild(list, 10, UIEditCellButton::OPTION_LIST_NAME);
}

void ItemSelectListStd::onClosed(std::ptrdiff_t index) {
    if (index < 0 || index >= std::ssize(m_choices))
        return;
    setSelectedIndex(static_cast<int>(index));
    if (m_callback)
        m_callback(this);
}
