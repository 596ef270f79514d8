#pragma once

#include "app/account/UserCode.h"
#include "app/account/UserForm.h"

class ItemSwitchButtonStd;

/// One user or contact of the account. Administrators can also renew the code, switch the user off and remove them.
/// Main thread only.
class UpdateContactInfo : public UserForm {
public:
    static UpdateContactInfo* create(engine::Size size, int userId);

    explicit UpdateContactInfo(int userId) : m_userId(userId), m_code(userId) {}

    void onEnter() override;
    void onBack(engine::Ref* sender) override;
    void onServerFrameEvent(EventCustonServerFrame* frame) override;

protected:
    void onDone() override;
    bool expectsReply(FrameCommand command) const override;
    void onReply(FrameCommand command, const Json::Value& reply) override;

private:
    bool init(const engine::Size& size);
    using UserForm::init;
    void addAdministratorRows();

    void sendActivation();
    void askToRemove() const;
    void showCode();

    void onRefusal(FrameCommand command, const Json::Value& reply);
    void showUserRecord(const UserRecord& user);
    void loadCode(const std::string& encryptedKey);

    int m_userId;
    UserCode m_code;
    ItemSwitchButtonStd* m_activeRow = nullptr; // for administrators
};
