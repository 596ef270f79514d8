#pragma once

#include "app/account/EditUserForm.h"
#include "app/net/FrameCommands.h"

class ItemSwitchButtonStd;

/// One user or contact of the account. Administrators can also renew the code, switch the user off and remove them.
/// Main thread only.
class UpdateContactInfo : public EditUserForm {
public:
    static UpdateContactInfo* create(engine::Size size, int userId);

    explicit UpdateContactInfo(int userId);

    void onEnter() override;
    void onBack() override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void onReply(FrameCommand command, const Json::Value& reply) override;
    void requestUser() override;
    void onSaved() override;
    void onUserReceived(const UserRecord& user) override;
    void onCodeRenewed() override { showCode(); }
    void stopWaiting() override;

private:
    bool init(const engine::Size& size);
    using EditUserForm::init;
    void addAdministratorRows();

    void sendActivation();
    void undoActivation();
    void askToRemove();

    bool m_lacksAnswer = false;                 // to a request that it waits for no longer
    ItemSwitchButtonStd* m_activeRow = nullptr; // for administrators
};
