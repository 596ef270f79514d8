#include "app/ui/widgets/ItemMutilSelectOneListStd.h"

#include "app/foundation/LangText.h"
#include "app/ui/widgets/ListViewForSelectList.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "engine/core/Director.h"
#include "engine/core/Scene.h"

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
    // The list can outlive the row's screen, which a push from the server may replace.
    const auto onChosen = [row = RefPtr<ItemMutilSelectOneListStd>(this)](std::vector<int> selected) {
        if (!row->isRunning())
            return;
        row->m_selected = std::move(selected);
        if (row->m_callback)
            row->m_callback(row.get());
    };
    ListViewForSelectList::create(Director::getInstance()->getRunningScene(), m_texts, m_exclusions, m_choiceIds,
                                  m_selected, onChosen);
}
