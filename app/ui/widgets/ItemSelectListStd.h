#pragma once

#include "app/ui/widgets/SettingsRow.h"

#include <functional>
#include <vector>

/// A settings row with one choice out of a list. Main thread only.
class ItemSelectListStd : public SettingsRow {
public:
    using Callback = std::function<void(engine::Ref*)>;

    /// The callback runs with the row each time the list of choices closes. An index beyond the choices means the
    /// nearest one.
    static ItemSelectListStd* create(const std::string& title, const std::vector<std::string>& choices, int index,
                                     const Callback& callback = {});

    /// Doesn't run the callback.
    void setSelectedIndex(int index);
    /// -1 when there are no choices.
    int getSelectedIndex() const { return m_selectedIndex; }

private:
    void loadItem(const std::string& title, const std::vector<std::string>& choices, int index,
                  const Callback& callback);
    void openChoices();
    void onClosed(std::ptrdiff_t index);

    int m_selectedIndex = -1;
    std::vector<std::string> m_choices;
    Callback m_callback;
};
