#pragma once

#include "app/net/account/AccountRecords.h"
#include "app/ui/FormPage.h"
#include "app/ui/widgets/UIEditInfoCellLayout.h"

#include <functional>
#include <string>

enum class TextId;

/// The base of the pages on which users' names and addresses are entered. Main thread only.
class UserForm : public FormPage {
protected:
    using Input = UIEditInfoCellLayout::Input;

    UIEditInfoCellLayout* addEditRow(const std::string& icon, TextId placeholderText, Input input);
    /// Leads to another page.
    void addLinkRow(const std::string& icon, TextId titleText, const std::function<void()>& open);
    /// First and last name, phone and mobile, with lines between them.
    void addPersonRows();
    void addEmailRow(Input input);
    void addUsernameRow(Input input);
    /// All of these, for someone else who signs in to the account.
    void addContactRows();
    void removeRows();

    /// @name Checks
    /// They tell the user what is wrong. A row that isn't required may be empty.
    /// @{
    bool checkUsername() const;
    bool checkEmail() const;
    /// @}

    /// In the rows that are still empty: the record may come when the user has begun to type.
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

    Input m_emailInput = Input::OPTIONAL;
    Input m_usernameInput = Input::OPTIONAL;
};
