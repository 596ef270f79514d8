#pragma once

#include "engine/ui/Layout.h"

#include <functional>
#include <string>
#include <vector>

namespace engine::ui {
class ListView;
}

class ItemForSelectList;

/// A modal list of choices. With a single choice a tap picks it; else rows are ticked, and "Done" reports them. A touch
/// beside the list closes it without a report. Main thread only.
///
/// Each choice may exclude others, named by their ids, while it is ticked. An excluded row is unticked and can't be
/// ticked, unless it excludes nothing itself.
class ListViewForSelectList : public engine::ui::Layout {
public:
    /// Gets the positions of the chosen rows, counted from 0 and ascending.
    using SelectionCallback = std::function<void(std::vector<int>)>;

    /// Several choices, over the running scene for as long as the owner is on it. There is one list of exclusions and
    /// one id for each text.
    static ListViewForSelectList* create(engine::Node* owner, std::vector<std::string> texts,
                                         std::vector<std::vector<unsigned>> exclusions, std::vector<unsigned> choiceIds,
                                         std::vector<int> selected, SelectionCallback callback);

    bool init() override;
    /// For a single choice, no selection means the first and a position beyond the end the last.
    void loadList(std::vector<std::string> texts, std::vector<std::vector<unsigned>> exclusions,
                  std::vector<unsigned> choiceIds, std::vector<int> selected, SelectionCallback callback, bool single);

    void onEnter() override;
    void onExit() override;

private:
    void addFrameAndList(int count);
    void addDoneButton();
    void addRow(const std::string& text);
    void registerEvent();

    void pick(std::size_t position);
    void toggle(std::size_t position);
    /// A row is blocked while any ticked one excludes it.
    void refreshBlockedRows();
    std::vector<std::size_t> findExcluded(std::size_t position) const;
    std::vector<int> getSelected() const;
    void finish();

    bool m_single = true;
    std::vector<std::vector<unsigned>> m_exclusions; // by position
    std::vector<unsigned> m_choiceIds;
    SelectionCallback m_callback;

    // Children
    engine::ui::ListView* m_listView = nullptr;
    std::vector<ItemForSelectList*> m_items;
};
