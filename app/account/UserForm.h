#pragma once

#include "app/net/account/AccountRecords.h"
#include "app/ui/FormPage.h"

#include <functional>
#include <string>

class UIEditInfoCellLayout;
enum class TextId;

/// The base of the pages on which users' names and addresses are entered. Main thread only.
class UserForm : public FormPage {
protected:
    /// `required` shows an asterisk.
    UIEditInfoCellLayout* addEditRow(const std::string& icon, TextId placeholderText, bool required);
    /// Leads to another page.
    void addLinkRow(const std::string& icon, TextId titleText, const std::function<void()>& open);
    /// First and last name, phone and mobile, with lines between them.
    void addPersonRows();
    void addEmailRow(bool required);
    void addUsernameRow(bool required);
    void removeRows();

    /// @name Checks
    /// They tell the user what is wrong. A row that isn't required may be empty.
    /// @{
    bool checkUsername() const;
    bool checkEmail() const;
    /// @}

    void showUser(const UserRecord& user, const std::string& email);
    /// What the rows say, as requests name it.
    Json::Value readUser() const;

private:
    // Null while the page doesn't show them
    UIEditInfoCellLayout* m_firstNameRow = nullptr;
    UIEditInfoCellLayout* m_lastNameRow = nullptr;
    UIEditInfoCellLayout* m_phoneRow = nullptr;
    UIEditInfoCellLayout* m_mobileRow = nullptr;
    UIEditInfoCellLayout* m_emailRow = nullptr;
    UIEditInfoCellLayout* m_usernameRow = nullptr;

    bool m_needsEmail = false;
    bool m_needsUsername = false;
};
