#pragma once

#include "engine/ui/EditBoxDelegate.h"
#include "engine/ui/Layout.h"

#include <functional>
#include <string>
#include <vector>

namespace engine::ui {
class ListView;
}

class SearchItem;

struct SearchEntry {
    int number = 0;
    std::string text;
};

/// A search field over a list of suggestions, which narrows as the user types. A touch beside the panel closes it.
/// Main thread only.
///
/// The owner adds all entries, calls `showEntries`, and puts the panel on the screen; its select callback reads
/// `getSelectedItem` and removes the panel. Long lists fill over several frames.
class SearchListView : public engine::ui::Layout, public engine::ui::EditBoxDelegate {
public:
    using Callback = std::function<void(engine::Ref*)>;

    static SearchListView* create(const engine::Size& size);
    /// As large as fits between the title of a page and its bottom.
    static SearchListView* createForPage();

    SearchListView();
    ~SearchListView() override;

    /// Numbers the entries from 1.
    void addEntry(const std::string& text);
    void addEntry(const SearchEntry& entry);
    /// Lists at most `count` rows, or all for 0.
    void showEntries(int count = 0);
    void showFilteredEntries();

    /// The list opens at the first entry that contains this text, and marks it when a list of more than 20 rows is
    /// complete. To be called after `showEntries`.
    void setCurrentText(const std::string& text);

    /// Runs with the panel.
    void setSelectCallback(const Callback& callback) { m_selectCallback = callback; }

    /// Null before a row is marked.
    SearchItem* getSelectedItem() const { return m_selectedItem; }

    void onEnter() override;
    void onExit() override;
    void editBoxTextChanged(engine::ui::EditBox* editBox, const std::string& text) override;
    void editBoxReturn(engine::ui::EditBox* editBox) override;

private:
    using Layout::init;
    bool init(const engine::Size& size);
    void addSearchField();
    void addListView();

    /// Makes the rows of the entries up to `end`.
    void buildRows(std::size_t end);
    /// First those to show, then the others: typing finds them too.
    void loadMoreRows(float seconds);
    void markCurrentText();
    /// Brings the row with this index to the middle of the list.
    void jumpToRow(std::size_t index);

    void filterEntries();
    /// Lists them up to `end`.
    void appendFilteredRows(std::size_t end);
    void selectItem(SearchItem* item);
    void markItem(SearchItem* item);

    // Children
    engine::ui::EditBox* m_editBox = nullptr;
    engine::ui::ListView* m_listView = nullptr;

    std::vector<SearchEntry> m_entries;
    std::vector<engine::RefPtr<SearchItem>> m_rows; // in the order of the entries, as far as they are built
    std::vector<SearchItem*> m_filteredRows;
    SearchItem* m_selectedItem = nullptr;
    std::size_t m_showCount = 0;

    std::string m_filter; // that the rows were last filtered with
    std::string m_currentText;
    Callback m_selectCallback;
};
