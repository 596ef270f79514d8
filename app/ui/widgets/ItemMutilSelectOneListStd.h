#pragma once

#include "app/ui/widgets/SettingsRow.h"

#include <functional>
#include <vector>

/// A settings row that opens a list of several choices, some of which may exclude others: see `ListViewForSelectList`.
/// Main thread only.
class ItemMutilSelectOneListStd : public SettingsRow {
public:
    using Callback = std::function<void(engine::Ref*)>;

    /// The callback runs with the row after the user has finished the choice.
    static ItemMutilSelectOneListStd* create(const std::string& title, const Callback& callback,
                                             const std::vector<std::string>& texts,
                                             const std::vector<std::vector<unsigned>>& exclusions,
                                             const std::vector<unsigned>& choiceIds, const std::vector<int>& selected);

    /// Positions of the chosen texts, counted from 0.
    const std::vector<int>& getSelected() const { return m_selected; }

private:
    void loadItem(const std::string& title);
    void openChoices();

    std::vector<int> m_selected;
    std::vector<std::string> m_texts;
    std::vector<std::vector<unsigned>> m_exclusions; // for each text
    std::vector<unsigned> m_choiceIds;
    Callback m_callback;
};
