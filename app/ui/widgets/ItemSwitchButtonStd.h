#pragma once

#include "app/ui/widgets/SettingsRow.h"

#include <functional>

class SelectItem;

/// A settings row with an on-off switch. Main thread only.
class ItemSwitchButtonStd : public SettingsRow {
public:
    using Callback = std::function<void(engine::Ref*)>;

    /// The callback runs with the row after the user has flipped the switch.
    static ItemSwitchButtonStd* create(const std::string& title, bool on, const Callback& callback = {});

    /// Selected while the setting is on.
    SelectItem* getSwitch() const { return m_switch; }

private:
    void loadItem(const std::string& title, bool on, const Callback& callback);
    void flip();

    SelectItem* m_switch = nullptr; // a child
    Callback m_callback;
};
