#include "app/account/UserForm.h"

#include "app/foundation/JsonHelpers.h"
#include "app/foundation/LangText.h"
#include "app/ui/GlobalMethod.h"
#include "app/ui/widgets/MessageBoxes.h"
#include "app/ui/widgets/UIEditCellButton.h"
#include "engine/ui/ListView.h"

using namespace engine;

namespace {

std::string textOf(const UIEditInfoCellLayout* row) {
    return row ? row->getText() : std::string();
}

void fill(UIEditInfoCellLayout* row, const std::string& text) {
    if (row && row->getText().empty())
        row->setText(text);
}

bool check(const std::string& text, bool isRequired, bool (*isInvalid)(const std::string&), TextId complaint) {
    if ((text.empty() && !isRequired) || !isInvalid(text))
        return true;
    showText(complaint);
    return false;
}

} // namespace

UIEditInfoCellLayout* UserForm::addEditRow(const std::string& icon, TextId placeholderText, Input input) {
    return addRow(UIEditInfoCellLayout::createWithIcon({m_contentSize.width, ROW_HEIGHT}, icon,
                                                       getLangText(placeholderText), input));
}

void UserForm::addLinkRow(const std::string& icon, TextId titleText, const std::function<void()>& open) {
    addRow(UIEditCellButton::createIconCell({m_contentSize.width, ROW_HEIGHT}, icon, getLangText(titleText),
                                            [open](Ref*) { open(); }));
}

void UserForm::addPersonRows() {
    m_firstNameRow = addEditRow("account-name-icon.png", TextId::FIRST_NAME, Input::OPTIONAL);
    addLine();
    m_lastNameRow = addEditRow("account-name-icon.png", TextId::LAST_NAME, Input::OPTIONAL);
    addLine();
    m_phoneRow = addEditRow("account-phone-icon.png", TextId::PHONE, Input::OPTIONAL);
    addLine();
    m_mobileRow = addEditRow("account-mobile-icon.png", TextId::MOBILE, Input::OPTIONAL);
}

void UserForm::addEmailRow(Input input) {
    m_emailInput = input;
    m_emailRow = addEditRow("account-mail-icon.png", TextId::EMAIL, input);
}

void UserForm::addUsernameRow(Input input) {
    m_usernameInput = input;
    m_usernameRow = addEditRow("account-name2-icon.png", TextId::USERNAME, input);
}

void UserForm::addContactRows() {
    addPersonRows();
    addLine();
    addEmailRow(Input::OPTIONAL);
    addGap();
    addUsernameRow(Input::REQUIRED);
    addLine();
}

void UserForm::removeRows() {
    getList()->removeAllItems();
    for (UIEditInfoCellLayout** row :
         {&m_firstNameRow, &m_lastNameRow, &m_phoneRow, &m_mobileRow, &m_emailRow, &m_usernameRow})
        *row = nullptr;
}

void UserForm::showUser(const UserRecord& user, const std::string& email) {
    fill(m_firstNameRow, user.firstName);
    fill(m_lastNameRow, user.lastName);
    fill(m_phoneRow, user.phone);
    fill(m_mobileRow, user.mobile);
    fill(m_emailRow, email);
    fill(m_usernameRow, user.username);
}

MYJson::Value UserForm::readUser() const {
    MYJson::Value user;
    user["firstName"] = textOf(m_firstNameRow);
    user["lastName"] = textOf(m_lastNameRow);
    user["phone"] = textOf(m_phoneRow);
    user["mobile"] = textOf(m_mobileRow);
    user["email"] = textOf(m_emailRow);
    user["username"] = textOf(m_usernameRow);
    return user;
}

bool UserForm::checkUsername() const {
    return check(textOf(m_usernameRow), m_usernameInput == Input::REQUIRED, GlobalMethod::isInvalidUserName,
                 TextId::INVALID_USERNAME);
}

bool UserForm::checkEmail() const {
    return check(textOf(m_emailRow), m_emailInput == Input::REQUIRED, GlobalMethod::isInvalidEmail,
                 TextId::INVALID_EMAIL);
}
