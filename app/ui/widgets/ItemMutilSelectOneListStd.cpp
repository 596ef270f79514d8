#include "app/ui/widgets/ItemMutilSelectOneListStd.h"

#include "app/foundation/LangText.h"
#include "app/ui/widgets/ListViewForSelectList.h"
#include "app/ui/widgets/MessageBoxes.h"

#include <utility>

using namespace engine;

ItemMutilSelectOneListStd* ItemMutilSelectOneListStd::create(const std::string& title, const Callback& callback,
                                                             const std::vector<std::string>& texts,
                                                             const std::vector<std::vector<unsigned>>& exclusions,
                                                             const std::vector<unsigned>& choiceIds,
                                                             const std::vector<int>& selected) {
    auto row = makeRef<ItemMutilSelectOneListStd>();
    if (!row->init())
        return nullptr;
    row->m_callback = callback;
    row->m_texts = texts;
    row->m_exclusions = exclusions;
    row->m_choiceIds = choiceIds;
    row->m_selected = selected;
    row->loadItem(title);
    return row.autorelease();
}

void ItemMutilSelectOneListStd::loadItem(const std::string& title) {
    addTitle(title);
    addValue("Advanced");
    addArrow();
    addSeparator();
    setTouchEnabled(true);
    setClickCallback([this](Ref*) { openChoices(); });
}

void ItemMutilSelectOneListStd::openChoices() {
    if (m_texts.empty()) {
        showText(TextId::MODEL_UNREACHABLE);
        return;
    }
    const auto onChosen = [this](std::vector<int> selected) {
        m_selected = std::move(selected);
        if (m_callback)
            m_callback(this);
    };
    ListViewForSelectList::create(this, m_texts, m_exclusions, m_choiceIds, m_selected, onChosen);
}
