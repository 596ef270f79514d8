#pragma once

#include "app/ui/widgets/SettingsRow.h"

#include <functional>

/// A settings row with a text that the user edits on a page of its own. Main thread only.
class ItemPopEditBox : public SettingsRow {
public:
    using ValueCallback = std::function<void(const std::string&)>;

    /// The hint is the help text of the edit page.
    static ItemPopEditBox* create(const std::string& title, const std::string& value, const std::string& hint = {});

    /// Hears of every value that is set, also by the screen.
    void addEventListener(const ValueCallback& callback) { m_callback = callback; }

    void setValue(const std::string& value);
    void setText(const std::string& value) { setValue(value); }
    const std::string& getValue() const { return m_value; }

    /// Masks the value in the row and while it is edited. Sets the present value anew.
    void setPasswordMode(bool passwordMode);
    /// Lets the edit page offer to show the password.
    void setShowPasswordToggle(bool show) { m_showPasswordToggle = show; }

    /// The arrow shows whether the row can be tapped.
    void setTouchEnabled(bool enabled) override;

private:
    void loadItem(const std::string& title, const std::string& value, const std::string& hint);
    void openEditPage(const std::string& title, const std::string& hint);

    ValueCallback m_callback;
    bool m_passwordMode = false;
    bool m_showPasswordToggle = false;
    std::string m_value;
};
