#pragma once

#include "app/account/UserCode.h"
#include "app/account/UserForm.h"

/// The base of the pages that change a user whom the account has: their record, and the code that brings the account's
/// key to their next phone. Main thread only.
class EditUserForm : public UserForm {
protected:
    /// The title is that of the code.
    EditUserForm(int userId, TextId codeTitle) : m_userId(userId), m_code(userId), m_codeTitle(codeTitle) {}

    /// To the user's password and devices.
    void addAccountLinks();
    /// The record comes again when the page is back from those two, and must not replace what was entered.
    void fillRowsOnce(const UserRecord& user, const std::string& email);
    /// Saves the record, or asks for it again if it never came.
    void onDone() override;
    void showCode();

    bool expectsReply(FrameCommand command) const override;
    bool isMeantForAnother(const EventCustonServerFrame& frame, const Json::Value& reply) const override;
    void onReply(FrameCommand command, const Json::Value& reply) override;
    LateReplyAction getLateAction(FrameCommand command) const override;
    /// For `onUserReceived`.
    virtual void requestUser() = 0;
    virtual void onSaved() = 0;
    virtual void onUserReceived(const UserRecord& user) = 0;
    virtual void onCodeRenewed() = 0;

    const int m_userId;
    UserCode m_code;

private:
    const TextId m_codeTitle;
    bool m_areRowsFilled = false;
};
