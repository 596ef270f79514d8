#pragma once

#include "app/account/UserCode.h"
#include "app/account/UserForm.h"

/// The signed-in user's own account. The security code is shown to those who know the password. Main thread only.
class UpdateAccountInfo : public UserForm {
public:
    static UpdateAccountInfo* create(engine::Size size);

    UpdateAccountInfo();

    void onEnter() override;
    void onBack(engine::Ref* sender) override;

protected:
    void onDone() override;
    bool expectsReply(FrameCommand command) const override;
    void onReply(FrameCommand command, const Json::Value& reply) override;

private:
    bool init(const engine::Size& size);
    using UserForm::init;
    void loadCode();

    // The two views
    void loadAccountView();
    void loadPasswordCheckView();

    void sendPassword() const;
    void showCode();

    int m_userId;
    UserCode m_code;
    UserRecord m_user;                             // as the server last sent it
    UIEditInfoCellLayout* m_passwordRow = nullptr; // null in the account view
};
