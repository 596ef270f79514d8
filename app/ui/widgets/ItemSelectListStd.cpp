#include "app/ui/widgets/ItemSelectListStd.h"

#include "app/ui/widgets/ChoiceList.h"
#include "app/ui/widgets/PopListView.h"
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
    showChoices(*this, m_choices, m_selectedIndex,
                [this](const PopListView& list) { onClosed(list.getSelectedIndex()); });
}

void ItemSelectListStd::onClosed(std::ptrdiff_t index) {
    if (index < 0 || index >= std::ssize(m_choices))
        return;
    setSelectedIndex(static_cast<int>(index));
    if (m_callback)
        m_callback(this);
}
