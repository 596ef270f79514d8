#pragma once

#include "app/account/EditUserForm.h"
#include "app/net/FrameCommands.h"

/// The signed-in user's own account. The security code is shown to those who know the password. Main thread only.
class UpdateAccountInfo : public EditUserForm {
public:
    static UpdateAccountInfo* create(engine::Size size);

    UpdateAccountInfo();

    void onEnter() override;
    void onBack() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void onReply(FrameCommand command, const Json::Value& reply) override;
    void requestUser() override;
    void onSaved() override;
    void onUserReceived(const UserRecord& user) override;
    void onCodeRenewed() override;

private:
    bool init(const engine::Size& size);
    using EditUserForm::init;
    bool loadCode();

    // The two views
    void loadAccountView();
    void loadPasswordCheckView();

    void sendPassword();

    UserRecord m_user;                             // as the server last sent it
    UIEditInfoCellLayout* m_passwordRow = nullptr; // null in the account view
};
